import './tokens.css';
import './base.css';

export * from './dialogPage';
export * from './enhance';
export * from './gestures';
export * from './Icon';
export * from './LoadMask';
export * from './lockScroll';
export * from './Markup';
export * from './Pages';
export * from './Popup';
export * from './SidePanel';
export * from './Toast';
