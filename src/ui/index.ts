import './tokens.css';
import './base.css';
import './lists.css';

export * from './dialogPage';
export * from './enhance';
export * from './gestures';
export * from './Icon';
export * from './keepOpen';
export * from './LoadMask';
export * from './lockScroll';
export * from './Markup';
export * from './Pages';
export * from './Popup';
export { type PageOpener, setPageOpener } from './pageOpener';
export * from './SelectList';
export * from './SidePanel';
export * from './SwipeRows';
export * from './Toast';
