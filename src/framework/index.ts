export { type AnyComponent, ComponentBase, type ComponentOptions } from './ComponentBase';
export type {
  ComponentDefaults,
  DataBindingRule,
  Reject,
  Resolve,
} from './ComponentDefaults';
export { KeptRows } from './KeptRows';
export { loadingPage, loadingPageOf, loadingSpinner } from './loadingViews';
export { MoreRows, type NextPage } from './MoreRows';
export { type Change, copyOf, observable, opaque, watch, whenTrue } from './observe';
export { own } from './own';
export { endComponentsIn, newestView } from './parts';
export { renderTemplate } from './Template';
