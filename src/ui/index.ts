import './tokens.css';
import './base.css';
import './lists.css';
<<<<<<< HEAD
import './escapeKey';
=======
import './focusRing';
>>>>>>> 76e0bf31256b5d31caa36f0a1b445448b62bc2e2

export * from './announce';
export * from './dialogPage';
export * from './enhance';
export * from './gestures';
export * from './Icon';
export * from './keepOpen';
export { dismissTopLayer } from './Layer';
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
