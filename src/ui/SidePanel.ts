import './SidePanel.css';
import { openLayer } from './Layer';
import { markup } from './Markup';
import { pages } from './Pages';
import { closeDoneToast } from './Toast';

interface SidePanelOptions {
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
  private readonly _dialog = document.createElement('dialog');
  private readonly _options: SidePanelOptions;
  private readonly _stopWatching: () => void;
  /** For who does not know that a tap beside the panel closes it. Content with a `[data-close]` has its own. */
  private readonly _closeButton = markup`
    <div class="ui-panel-close"><button type="button" class="ui-icon-button" data-close aria-label="Close"><ui-icon name="close"></ui-icon></button></div>`.toElement();
  private _close: (() => void) | undefined;

  constructor(element: HTMLElement, options: SidePanelOptions) {
    this._options = options;
    const box = document.createElement('div');
    box.className = `ui-panel ui-${options.side}`;
    box.tabIndex = -1;
    box.autofocus = true;
    box.append(element);
    box.prepend(this._closeButton);
    this._dialog.className = 'ui-layer ui-dim';
    this._dialog.ariaLabel = options.label ?? 'Menu';
    this._dialog.append(box);
    document.body.append(this._dialog);
    this._stopWatching = pages.onChange((_, transition) => transition !== 'none' && this.close());
  }

  get isOpen(): boolean {
    return this._close !== undefined;
  }

  open(): void {
    if (this.isOpen) return;
    closeDoneToast(); // it would cover the last entries
    this._closeButton.hidden = this._dialog.querySelectorAll('[data-close]').length > 1;
    this._close = openLayer(this._dialog, () => {
      this._close = undefined;
      this._options.onClosed?.();
    });
    this._options.onOpened?.();
  }

  close(): void {
    this._close?.();
  }

  toggle(): void {
    if (this.isOpen) this.close();
    else this.open();
  }

  dispose(): void {
    this.close();
    this._stopWatching();
    this._dialog.remove();
  }
}
