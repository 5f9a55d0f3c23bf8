import type { Notice } from '../app/MediatorEvents';
import type { InputElement } from './dataElements';

declare module '../app/MediatorEvents' {
  interface MediatorEvents {
    /** A field has loaded or stored its element. Others show the same one: in another section, or in a chart below. */
    ElementKnown: Notice<[element: KnownElement]>;
  }
}

interface KnownElement {
  /** Whose element it is, and which. */
  key: string;
  data_element: InputElement | undefined;
  /** As every field of this element keeps it. */
  value: unknown;
  from: object;
}
