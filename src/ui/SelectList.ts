import './SelectList.css';
import check from '@fortawesome/fontawesome-free/svgs/solid/check.svg?raw';
import chevronDown from '@fortawesome/fontawesome-free/svgs/solid/chevron-down.svg?raw';
import { dialogPage } from './dialogPage';
import { onSwipe, onTap } from './gestures';
import { addIcons } from './Icon';
import { type Markup, markup } from './Markup';
import { moveByArrows } from './moveByArrows';
import { openPopup } from './Popup';
import { pageOpener } from './pageOpener';

addIcons({ check, 'chevron-down': chevronDown });

export interface SelectOption<V> {
  value: V;
  label: string;
  disabled?: boolean;
  /** For its row, and for the button while it alone is chosen: a colour of its own. */
  className?: string;
}

interface SelectGroup<V> {
  label: string;
  options: readonly SelectOption<V>[];
}

export type SelectOptions<V> = readonly (SelectOption<V> | SelectGroup<V>)[];

export interface SelectListSettings<V> {
  /** Stands above the button and names the list. */
  label: string;
  options?: SelectOptions<V>;
  value?: V | readonly V[];
  /** The button's text while nothing is chosen. */
  placeholder?: string;
  multiple?: boolean;
  /** With `multiple`: a tap on a row's label chooses that row alone, its box adds or removes it. */
  labelChoosesAlone?: boolean;
  disabled?: boolean;
  /** Runs at a tap on the button instead of opening the list; it calls `open()` itself. */
  onTap?(): void;
  onOpened?(asPage: boolean): void;
  onChange?(values: V[]): void;
  onClosed?(changed: boolean, asPage: boolean): void;
}

const rows = '[role="option"]:not([aria-disabled="true"]), input:enabled';
const doneButton = markup`
  <div class="ui-buttons"><button type="button" class="ui-button ui-primary" tabindex="0" data-close>Done</button></div>`;
let count = 0;

/**
 * A button that opens a list to choose from: a popup, or a page of its own when the list is long. It has a state: a
 * component keeps it as a field, and its `_render` puts the `element` into each new view, but not when only `parts` are
 * drawn, which would take it off the screen.
 */
export class SelectList<V extends string | number = string> {
  /** The label and the button. */
  readonly element: HTMLElement;
  readonly button: HTMLButtonElement;
  private readonly _settings: SelectListSettings<V>;
  private readonly _text: HTMLElement;
  private _options: SelectOptions<V>;
  private _chosen: ReadonlySet<V>;
  private _list: HTMLElement | undefined;
  private _close: (() => void) | undefined;
  private _className = '';
  private _hadFocus = false;
  private _typed = '';
  private _typedAt = 0;

  constructor(settings: SelectListSettings<V>) {
    const { label, options = [], value = [], multiple = false, disabled = false } = settings;
    this._settings = settings;
    this._options = options;
    this._chosen = new Set(typeof value === 'object' ? value : [value]);

    const id = `ui-select-${++count}`;
    this._text = markup`<span class="ui-select-text" id="${id}-text"></span>`.toElement();
    this.button = document.createElement('button');
    this.button.type = 'button';
    this.button.className = 'ui-input ui-select';
    this.button.disabled = disabled;
    this.button.setAttribute('aria-haspopup', multiple ? 'dialog' : 'listbox');
    this.button.setAttribute('aria-labelledby', `${id} ${id}-text`);
    this.button.append(this._text, markup`<ui-icon name="chevron-down"></ui-icon>`.toFragment());
    this.element =
      markup`<div class="ui-field"><span class="ui-label" id="${id}">${label}</span></div>`.toElement();
    this.element.append(this.button);
    this._showChosen();
    onTap(this.button, () => (settings.onTap ? settings.onTap() : this.open()));
    this.button.addEventListener('keydown', event => {
      if (event.key !== 'ArrowDown' && event.key !== 'ArrowUp') return;
      event.preventDefault();
      this.button.click();
    });
  }

  /** The chosen values in the order of the list; what the list doesn't offer is not chosen. */
  get values(): V[] {
    return this._chosenOptions().map(option => option.value);
  }

  set values(values: readonly V[]) {
    this._chosen = new Set(values);
    this._drawRows();
    this._showChosen();
  }

  get options(): SelectOptions<V> {
    return this._options;
  }

  set options(options: SelectOptions<V>) {
    this._options = options;
    this._drawRows();
    this._showChosen();
  }

  /** The button's text, until the choice or the options change. */
  get text(): string {
    return this._text.textContent ?? '';
  }

  set text(text: string) {
    this._text.textContent = text;
  }

  get disabled(): boolean {
    return this.button.disabled;
  }

  /** A list that is disabled for a while, such as until its options have come, gets the focus back. */
  set disabled(disabled: boolean) {
    if (disabled === this.disabled) return;
    if (disabled) this._hadFocus = document.activeElement === this.button;
    this.button.disabled = disabled;
    if (!disabled && this._hadFocus && document.activeElement === document.body) this.button.focus();
  }

  get isOpen(): boolean {
    return this._list?.isConnected ?? false;
  }

  open(): void {
    if (this.isOpen) return;
    const { label, multiple = false, onOpened, onClosed } = this._settings;
    const title = label.replace(/:\s*$/, '');
    const before = this.values;
    const list = markup`<div class="ui-options" aria-label="${title}"></div>`.toElement();
    list.role = multiple ? 'group' : 'listbox';
    this._list = list;
    this._drawRows();
    this._listen(list);
    const content = document.createElement('div');
    content.append(list);
    if (multiple) content.append(doneButton.toFragment());

    const asPage = this._opensPage();
    const closed = () => {
      if (this._list !== list) return;
      this._list = undefined;
      onClosed?.(this._differsFrom(before), asPage);
    };
    if (asPage) {
      const page = dialogPage({ title }, content);
      this._close = () => pageOpener().close(page);
      onTap(page, () => this.close(), { on: '[data-close]' });
      onSwipe(page, () => this.close());
      pageOpener().open(page, closed);
    } else {
      list.style.minWidth = `${this.button.offsetWidth}px`;
      const popup = openPopup(content, { at: this.button, menu: true, label: title, onClosed: closed });
      this._close = popup.close;
    }
    const first = list.querySelector<HTMLElement>('[aria-selected="true"], :checked') ?? this._rows()[0];
    first?.focus();
    onOpened?.(asPage);
  }

  close(): void {
    if (this.isOpen) this._close?.();
  }

  private _listen(list: HTMLElement): void {
    onTap(list, (_, row) => this._choose(row, true), { on: '[role="option"], .ui-option > button' });
    list.addEventListener('change', ({ target }) => {
      if (target instanceof HTMLInputElement) this._choose(target, false);
    });
    list.addEventListener('keydown', event => this._moveByKey(event));
  }

  private _choose(row: HTMLElement, alone: boolean): void {
    const option = this._allOptions()[Number(row.closest<HTMLElement>('.ui-option')?.dataset.index)];
    if (!option || option.disabled) return;
    const before = this.values;
    const chosen = new Set(alone ? [] : before);
    if (alone || !this._chosen.has(option.value)) chosen.add(option.value);
    else chosen.delete(option.value);
    this._chosen = chosen;
    this._markChosen();
    this._showChosen();
    // First, so that what the choice begins covers the page around the list, not the list.
    if (!this._settings.multiple) this.close();
    if (this._differsFrom(before)) this._settings.onChange?.(this.values);
  }

  private _moveByKey(event: KeyboardEvent): void {
    const { target, key } = event;
    if (!(target instanceof HTMLElement)) return;
    if (key === 'Enter' && this._settings.labelChoosesAlone) {
      event.preventDefault();
      this._choose(target, true);
      return;
    }
    const all = this._rows();
    const at = all.indexOf(target);
    const isLetter = key.length === 1 && key !== ' ' && !event.ctrlKey && !event.metaKey && !event.altKey;
    if (isLetter) this._rowFor(key.toLowerCase(), all, at)?.focus();
    else moveByArrows(event, all);
  }

  /** The next row whose label begins with the letters typed in quick succession, or with the last of them. */
  private _rowFor(letter: string, all: HTMLElement[], at: number): HTMLElement | undefined {
    const find = (typed: string, from: number) =>
      [...all.slice(from), ...all.slice(0, from)].find(row =>
        row.closest('.ui-option')?.textContent?.trim().toLowerCase().startsWith(typed),
      );
    const now = performance.now();
    const word = now - this._typedAt < 700 ? this._typed + letter : letter;
    const row = word.length > 1 ? find(word, at) : undefined;
    this._typed = row ? word : letter;
    this._typedAt = now;
    return row ?? find(letter, at + 1);
  }

  private _rows(): HTMLElement[] {
    return [...(this._list?.querySelectorAll<HTMLElement>(rows) ?? [])];
  }

  private _allOptions(): SelectOption<V>[] {
    return this._options.flatMap(entry => ('options' in entry ? entry.options : [entry]));
  }

  private _chosenOptions(): SelectOption<V>[] {
    return this._allOptions().filter(option => this._chosen.has(option.value));
  }

  private _differsFrom(before: readonly V[]): boolean {
    const now = this.values;
    return now.length !== before.length || now.some(value => !before.includes(value));
  }

  /** The way to a page would close the popup that the list stands in. */
  private _opensPage(): boolean {
    return this._isLong() && !this.button.closest('.ui-popup');
  }

  private _isLong(): boolean {
    const headings = this._options.filter(entry => 'options' in entry).length;
    return this._allOptions().length * 48 + headings * 36 > innerHeight * 0.6;
  }

  private _showChosen(): void {
    const chosen = this._chosenOptions();
    this._text.textContent =
      chosen.map(option => option.label).join(', ') || (this._settings.placeholder ?? '');
    this.button.classList.toggle('ui-unset', chosen.length === 0);
    const className = (chosen.length === 1 && chosen[0]?.className) || '';
    if (this._className) this.button.classList.remove(this._className);
    if (className) this.button.classList.add(className);
    this._className = className;
  }

  private _drawRows(): void {
    const list = this._list;
    if (!list) return;
    const focused = this._rows().findIndex(row => row.matches(':focus'));
    let index = 0;
    const draw = (option: SelectOption<V>) => this._drawRow(option, index++);
    const content = this._options.map(entry =>
      'options' in entry
        ? markup`<div role="group" aria-label="${entry.label}"><p class="ui-options-head" aria-hidden="true">${entry.label}</p>${entry.options.map(draw)}</div>`
        : draw(entry),
    );
    list.replaceChildren(markup`${content}`.toFragment());
    this._markChosen();
    if (focused >= 0) (this._rows()[focused] ?? this._rows()[0])?.focus();
  }

  private _drawRow({ label, disabled = false, className = '' }: SelectOption<V>, index: number): Markup {
    const { multiple, labelChoosesAlone } = this._settings;
    if (!multiple)
      return markup`<div class="ui-option ${className}" data-index="${index}" role="option" tabindex="0" aria-disabled="${String(disabled)}"><span>${label}</span><ui-icon name="check"></ui-icon></div>`;
    const off = disabled && markup`disabled`;
    if (!labelChoosesAlone)
      return markup`<label class="ui-option ${className}" data-index="${index}"><span>${label}</span><input type="checkbox" ${off}></label>`;
    return markup`<div class="ui-option ${className}" data-index="${index}"><button type="button" tabindex="-1" aria-label="${label} only" ${off}>${label}</button><label><input type="checkbox" aria-label="${label}" ${off}></label></div>`;
  }

  private _markChosen(): void {
    const options = this._allOptions();
    for (const row of this._list?.querySelectorAll<HTMLElement>('.ui-option') ?? []) {
      const option = options[Number(row.dataset.index)];
      const isChosen = option !== undefined && this._chosen.has(option.value);
      const box = row.querySelector('input');
      if (box) box.checked = isChosen;
      else row.ariaSelected = String(isChosen);
    }
  }
}
