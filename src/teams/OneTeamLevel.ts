import type { NavFilterEntry } from '../app/navFilter';
import { byText } from '../app/text/byText';
import { markup, SelectList } from '../ui';
import type { TeamItem } from './TeamLevel';

interface LevelSettings<Code> {
  /** "Service:" */
  label: string;
  /** Asks for what there is to choose now. */
  fetch(): Promise<readonly TeamItem<Code>[]>;
  /** What is chosen until the user does it. */
  choose(offered: readonly TeamItem<Code>[]): NavFilterEntry<Code> | undefined;
  /** An entry's text, by which they are sorted; otherwise its name, in the hospital's order. */
  textOf?(item: TeamItem<Code>): string;
  onClosed(changed: boolean, asPage: boolean): void;
}

/** One of the lists that lead to one team: what it offers, and which of it is chosen. */
export class OneTeamLevel<Code extends string | number> {
  readonly element: HTMLElement;
  /** One at most. It may be one that the list doesn't offer, until the user chooses. */
  chosen: NavFilterEntry<Code>[] = [];
  /** By their places: a hospital may give several entries the same code, or none. */
  private readonly _select: SelectList<number>;
  private readonly _note =
    markup`<p class="ui-error" hidden><ui-icon name="error"></ui-icon>This field is required.</p>`.toElement();
  private _items: readonly TeamItem<Code>[] = [];

  constructor(private readonly _settings: LevelSettings<Code>) {
    const { label, onClosed } = _settings;
    this._select = new SelectList<number>({ label, disabled: true, onClosed });
    this.element = this._select.element;
    this.element.append(this._note);
  }

  focus(): void {
    this._select.button.focus();
  }

  /** Until its list has come. What was chosen belonged to another choice above. */
  disable(): void {
    this.chosen = [];
    this._select.options = [];
    this._select.disabled = true;
    this._note.hidden = true;
    this.element.ariaBusy = 'true';
  }

  /** Asks for the list; what is returned shows it. */
  async load(): Promise<() => void> {
    const items = await this._settings.fetch();
    return () => this._offer(items);
  }

  /** Takes over what the user has chosen in the list. */
  take(): void {
    const [place = -1] = this._select.values;
    const item = this._items[place];
    if (!item) return;
    this.chosen = [{ name: item.name, code: item.code }];
    this._note.hidden = true;
  }

  /** Notes it when nothing is chosen. */
  checkChosen(): boolean {
    this._note.hidden = this.chosen.length > 0;
    return this._note.hidden;
  }

  private _offer(items: readonly TeamItem<Code>[]): void {
    const { choose, textOf } = this._settings;
    this._items = items;
    const options = items.map((item, value) => ({ value, label: textOf?.(item) ?? item.name }));
    this._select.options = textOf ? options.toSorted(byText(({ label }) => label)) : options;
    const choice = choose(items);
    this.chosen = choice ? [{ name: choice.name, code: choice.code }] : [];
    const place = items.findIndex(({ name, code }) => name === choice?.name && code === choice.code);
    this._select.values = place < 0 ? [] : [place];
    this._select.disabled = items.length === 0;
    this.element.ariaBusy = 'false';
  }
}
