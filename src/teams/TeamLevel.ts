import type { NavFilterEntry } from '../app/navFilter';
import { byText } from '../app/text/byText';
import { markup, SelectList, type SelectOption, type SelectOptions } from '../ui';

/** Something to choose, and the name of what it belongs to. */
export interface TeamItem<Code> extends NavFilterEntry<Code> {
  parent: string;
}

interface LevelSettings<Code> {
  /** "Service:" */
  label: string;
  /** Asks for what there is to choose now. */
  fetch(): Promise<readonly TeamItem<Code>[]>;
  /** The names of what is chosen at the level above, in the user's order. */
  parents?(): string[];
  onClosed(changed: boolean, asPage: boolean): void;
}

let count = 0;

/** One of the lists from which the user chooses teams: what it offers, and what of it is chosen. */
export class TeamLevel<Code extends string | number> {
  readonly element: HTMLElement;
  /** Holds what was saved, also when the list no longer offers it, until the user chooses anew. */
  chosen: NavFilterEntry<Code>[] = [];
  private readonly _select: SelectList<Code>;
  /** All that is chosen, where the button doesn't say it. */
  private readonly _names: HTMLElement;
  private _items: TeamItem<Code>[] = [];

  constructor(private readonly _settings: LevelSettings<Code>) {
    const { label, onClosed } = _settings;
    this._select = new SelectList<Code>({
      label,
      multiple: true,
      labelChoosesAlone: true,
      disabled: true,
      onClosed,
    });
    const id = `k7r-dm-nav-chosen-${++count}`;
    this._names = markup`<small class="ui-soft" id="${id}"></small>`.toElement();
    this._select.button.setAttribute('aria-describedby', id);
    this.element = this._select.element;
    this.element.append(this._names);
  }

  focus(): void {
    this._select.button.focus();
  }

  /** Until its list has come. */
  disable(): void {
    this._select.disabled = true;
    this.element.ariaBusy = 'true';
  }

  /** Asks for the list; what is returned shows it. */
  async load(): Promise<() => void> {
    const items = await this._settings.fetch();
    return () => this._offer(items);
  }

  /** Takes over what the user has chosen in the list. */
  take(): void {
    // A service can stand under several facilities.
    this.chosen = [...new Set(this._select.values)].flatMap(value => {
      const item = this._items.find(({ code }) => code === value);
      return item ? [{ name: item.name, code: item.code }] : [];
    });
    this._describe();
  }

  /** Names the choice on the closed list. */
  private _describe(): void {
    if (!this._settings.parents) return; // the top level lists its names by itself
    const names = this.chosen.map(({ name, code }) => {
      const isAmbiguous = this._items.some(other => other.name === name && other.code !== code);
      const parent = isAmbiguous && this._items.find(item => item.code === code)?.parent;
      return parent ? `${name} (${parent})` : name;
    });
    const text = this.chosen.length > 1 ? '[Multiple]' : (this.chosen[0]?.name ?? '');
    const all = names.join(', ');
    this._select.text = text;
    this._names.textContent = all === text ? '' : all;
  }

  private _offer(items: readonly TeamItem<Code>[]): void {
    this._items = items.toSorted(byText(({ parent, name }) => `${parent} > ${name}`));
    // Two parents of one name can't be told apart: their lists are one.
    const parents = [...new Set(this._settings.parents?.())];
    const option = ({ code, name }: TeamItem<Code>): SelectOption<Code> => ({ value: code, label: name });
    const options: SelectOptions<Code> =
      parents.length > 1
        ? parents.map(label => ({
            label,
            options: this._items.filter(({ parent }) => parent === label).map(option),
          }))
        : this._items.map(option);
    this._select.options = options;
    this._select.values = this._items.filter(item => this._isChosen(item)).map(({ code }) => code);
    this._select.disabled = items.length === 0 && parents.length < 2;
    this.element.ariaBusy = 'false';
    this._describe();
  }

  /** A facility's codes may have changed since it was saved; its name still says which it is. */
  private _isChosen({ code, name }: TeamItem<Code>): boolean {
    const isTop = !this._settings.parents;
    return this.chosen.some(entry => entry.code === code || (isTop && entry.name === name));
  }
}
