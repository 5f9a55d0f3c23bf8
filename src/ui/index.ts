import './tokens.css';
import './base.css';
import './lists.css';
import { anchorScroll } from './anchorScroll';
import { uncoverFields } from './bars';
import './escapeKey';
import './focusRing';
import { growAreas } from './growAreas';
import './secondTap';

export * from './announce';
export * from './dialogPage';
export * from './enhance';
export { plainDigits } from './fields';
export * from './gestures';
export * from './Icon';
export * from './keepOpen';
export * from './keepPlace';
export { dismissTopLayer } from './Layer';
export * from './LoadMask';
export * from './lockScroll';
export * from './Markup';
export * from './openMenu';
export * from './Pages';
export * from './Popup';
export { setPageOpener } from './pageOpener';
export * from './SelectList';
export * from './SidePanel';
export * from './SwipeRows';
export {
  closeDoneToast,
  closeInsideToasts,
  closeToast,
  showToast,
  type ToastKind,
  whenToastRead,
} from './Toast';

// The web view of an iPhone.
if (!CSS.supports('overflow-anchor', 'auto')) {
  anchorScroll();
  uncoverFields();
}
if (!CSS.supports('field-sizing', 'content')) growAreas();
