import { part } from '../app/pages/part';
import type { AnyComponent } from '../framework';
import { enhance, markup } from '../ui';

/**
 * The search field in the header of a main page. It stays one and the same element, so that no redraw takes its text,
 * its caret or the phone's keyboard.
 */
export class SearchField {
  readonly element = markup`
    <div class="k7r-dm-search-field" role="search" hidden>
      <input type="search" class="ui-input" enterkeyhint="search" autocomplete="off" autocapitalize="off" autocorrect="off" spellcheck="false" data-clearable>
    </div>`.toElement();
  private readonly _input = part(this.element, 'input', HTMLInputElement);
  private _stopWaiting = () => {};
  /** What was last searched for; the field may have been emptied since. */
  private _searchedFor = '';

  /**
   * `opener`: the header's button. `onSearch` runs when the typing pauses for so many milliseconds, and at once when a search
   * is closed.
   */
  constructor(
    private readonly _owner: AnyComponent,
    private readonly _opener: string,
    typingPause: number,
    private readonly _onSearch: (text: string) => void,
  ) {
    enhance(this.element);
    this._input.addEventListener('input', () => {
      this._stopWaiting();
      this._stopWaiting = _owner.timeout(() => this._search(), typingPause);
    });
    this._input.addEventListener('keydown', event => {
      if (event.key === 'Enter') event.preventDefault();
    });
  }

  get text(): string {
    return this._input.value.trim();
  }

  set label(label: string) {
    this._input.placeholder = `${label}...`;
    this._input.ariaLabel = label;
  }

  open(): void {
    this.element.hidden = false;
    this._input.focus();
  }

  /** Who was typing finds the focus at the button. */
  close(): void {
    const wasTyping = this.element.contains(document.activeElement);
    this.element.hidden = true;
    this._stopWaiting();
    const isSearching = this.text !== '' || this._searchedFor !== '';
    this._input.value = '';
    if (isSearching) this._search();
    this._owner.flush();
    if (wasTyping) part(this._owner.jqDom, this._opener, HTMLElement).focus();
  }

  private _search(): void {
    this._searchedFor = this.text;
    this._onSearch(this.text);
  }
}
