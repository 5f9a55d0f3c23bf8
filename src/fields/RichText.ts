import Squire from 'squire-rte';
import { markup, sanitise } from '../ui';
import './RichText.css';
import { toEditorLines, toStoredLines } from './richLines';

interface RichTextOptions {
  label: string;
  value: string;
  isReadOnly?: boolean;
  /** After each change by the user. False: the former text comes back. */
  onChange(value: string): boolean;
}

/** A field for formatted text, without a toolbar: it keeps what is there, and takes what is pasted or typed with the usual keys. */
export class RichText {
  readonly element: HTMLElement;
  private readonly _editor: Squire;
  private _value = '';

  constructor({ label, value, isReadOnly = false, onChange }: RichTextOptions) {
    this.element =
      markup`<div class="ui-input k7r-dm-rich-text" role="textbox" aria-multiline="true" aria-label="${label}"></div>`.toElement();
    // Squire's own line break shows none at the end of a line: "4" and "10 units" would be 410.
    const splitLine = (event: InputEvent) => {
      if (event.inputType !== 'insertLineBreak') return;
      event.preventDefault();
      event.stopImmediatePropagation();
      this._editor.splitBlock(false);
    };
    this.element.addEventListener('beforeinput', splitLine, { capture: true });
    this._editor = new Squire(this.element, {
      addLinks: false, // they are not stored
      sanitizeToDOMFragment: html => sanitise(html, { strict: true }).toFragment(),
    });
    this.value = value;
    this._editor.addEventListener('input', () => {
      this._showLine();
      const changed = toStoredLines(this._editor.getHTML());
      if (changed === this._value) return;
      if (onChange(changed)) this._value = changed;
      else {
        const length = () => this.element.textContent?.length ?? 0;
        const [caret, before] = [this._caret, length()];
        this.value = this._value;
        this._caret = caret - before + length();
      }
    });
    if (isReadOnly) {
      this.element.contentEditable = 'false';
      this.element.ariaReadOnly = 'true';
    }
  }

  get value(): string {
    return this._value;
  }

  set value(stored: string) {
    this._editor.setHTML(toEditorLines(stored));
    this._value = toStoredLines(this._editor.getHTML());
  }

  destroy(): void {
    this._editor.destroy();
  }

  /** In characters from the beginning. */
  private get _caret(): number {
    const before = this._editor.getSelection();
    before.setStart(this.element, 0);
    return before.toString().length;
  }

  private set _caret(position: number) {
    const texts = document.createTreeWalker(this.element, NodeFilter.SHOW_TEXT);
    let rest = position;
    for (let text = texts.nextNode(); text; text = texts.nextNode()) {
      const length = text.nodeValue?.length ?? 0;
      if (rest <= length) {
        getSelection()?.collapse(text, Math.max(0, rest));
        return;
      }
      rest -= length;
    }
    this._editor.moveCursorToEnd();
  }

  /** Browsers scroll to a new line only once something stands in it. */
  private _showLine(): void {
    const node = getSelection()?.focusNode;
    const line = node instanceof Element ? node : node?.parentElement;
    // The text may have changed while the user is elsewhere.
    if (line && line !== this.element && this.element.contains(line))
      line.scrollIntoView({ block: 'nearest' });
  }
}
