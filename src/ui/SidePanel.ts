import './SidePanel.css';
import { openLayer } from './Layer';
import { pages } from './Pages';

export interface SidePanelOptions {
  side: 'left' | 'right';
  /** Its name for a screen reader. */
  label?: string;
  onOpened?(): void;
  onClosed?(): void;
}

/**
 * Content that slides in over the page from one side. The element given moves into the panel and stays there;
 * it can be filled anew or replaced at any time. A tap beside the panel closes it, and so does
 * the way to another page.
 */
export class SidePanel {
  readonly #dialog = document.createElement('dialog');
  readonly #options: SidePanelOptions;
  readonly #stopWatching: () => void;
  #close: (() => void) | undefined;

  constructor(element: HTMLElement, options: SidePanelOptions) {
    this.#options = options;
    const box = document.createElement('div');
    box.className = `ui-panel ui-${options.side}`;
    box.tabIndex = -1;
    box.autofocus = true;
    box.append(element);
    this.#dialog.className = 'ui-layer ui-dim';
    this.#dialog.ariaLabel = options.label ?? 'Menu';
    this.#dialog.append(box);
    document.body.append(this.#dialog);
    this.#stopWatching = pages.onChange((_, transition) => transition !== 'none' && this.close());
  }

  get isOpen(): boolean {
    return this.#close !== undefined;
  }

  open(): void {
    if (this.isOpen) return;
    this.#close = openLayer(this.#dialog, () => {
      this.#close = undefined;
      this.#options.onClosed?.();
    });
    this.#options.onOpened?.();
  }

  close(): void {
    this.#close?.();
  }

  toggle(): void {
    if (this.isOpen) this.close();
    else this.open();
  }

  dispose(): void {
    this.close();
    this.#stopWatching();
    this.#dialog.remove();
  }
}
