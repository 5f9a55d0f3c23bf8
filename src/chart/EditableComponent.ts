import { part } from '../app/part';
import type { Asker } from '../app/requests/ask';
import { Latest } from '../app/requests/Latest';
import { ComponentBase, copyOf, type Resolve } from '../framework';
import { _convertAsciiToChar } from '../records/storedText';
import { type Markup, markup } from '../ui';
import { blockEnter } from './blockEnter';
import { isSame, joinVersions, nameRows, newName, type RowNames, type Unseen } from './joinVersions';
import { lockFields } from './lockFields';
import { ChangedElsewhere } from './notSaved';
import { chartOf, type DMHandoffPageComponent, type PageComponentData } from './PageComponent';
import { tellUnloaded } from './tellUnloaded';
import { textIn } from './textIn';

export interface EditableData<Value, Loaded> extends PageComponentData {
  /** As it was loaded; undefined until then. */
  data_element: Loaded | undefined;
  /** All that the user can change, as the user has it now. */
  pending_change: Value;
  /** Flipped to draw what is stored again. */
  discard_changes: boolean;
}

export const editableFlags = {
  api_error: false,
  unsaved_changes: false,
  discard_changes: false,
  data_element: undefined,
};

/** In all charts that are open. */
const editors = new Set<EditableComponent<EditableData<unknown, object>, unknown, object>>();

/**
 * What every field of a chart shares that can be written in. `Loaded` is what the server tells of it, and `Value` all
 * that the user can change of that, as one text, record or `Rows`. A class adds its view, its limits and how that value
 * travels. Texts are kept as people read them.
 *
 * A save looks first at what the server has by now. What others have changed joins what the user has; where both have
 * changed one text, both are on screen, and the next save or discard decides. A save whose answer is lost looks again:
 * what has arrived is not sent a second time.
 *
 * Only what was sent counts as stored: what is typed while a save is under way stays to be saved.
 */
export abstract class EditableComponent<
    D extends EditableData<Value, Loaded>,
    Value,
    Loaded extends object,
    Own extends object = object,
  >
  extends ComponentBase<D, Own>
  implements DMHandoffPageComponent
{
  /** The value as the server has it. */
  protected _stored: Value;
  /** For a list whose rows come and go. One that the user deletes is marked by its `delete_ind`. */
  protected readonly _rowNames?: RowNames;
  /** Rows as the user has added them. */
  private readonly _added: Record<string, object> = {};
  /** What was sent, while nobody knows whether the server has stored all of it. */
  private _unsure: Value | undefined;
  private _unseen: Unseen[] = [];
  /** Of how many of these a save has told the user. */
  private _told = 0;
  private readonly _loads = new Latest();
  private _saving: Promise<void> | undefined;

  constructor(...args: ConstructorParameters<typeof ComponentBase<D, Own>>) {
    super(...args);
    this._stored = copyOf(this._data.pending_change);
    editors.add(this);
    const end = () => editors.delete(this);
    this.signal.addEventListener('abort', () => void Promise.allSettled([this._saving]).then(end));
  }

  /** Asks the server, on behalf of `_asker`; nothing when that has failed. */
  protected abstract _load(): Promise<Loaded | undefined>;
  /** What the user can change of that. Rows come under any names. */
  protected abstract _read(element: Loaded): Value;
  /** Sends a value; whether the server has stored it. */
  protected abstract _send(value: Value): Promise<boolean>;
  /** The server has stored this. It may be older than what the user has typed by now. */
  protected _sent?(value: Value): void;
  /** Of a list: turns what stands in its entry line into a row. */
  protected _add?(): void;

  /** What stands in the entry line of a list: an edit like any other, though it is no row yet. */
  protected get _entry(): string {
    return '';
  }

  save(): Promise<void> {
    if (this._saving) return this._saving;
    if (this._entry.trim()) this._add?.();
    if (!this._data.unsaved_changes) return Promise.resolve();
    const before = this._others.map(({ _saving }) => _saving); // each sees what the one before has stored
    this._saving = Promise.allSettled(before)
      .then(() => this._save())
      .finally(() => {
        this._saving = undefined;
      });
    return this._saving;
  }

  discard(): void {
    if (!this._data.unsaved_changes || this._saving) return;
    this._data.pending_change = copyOf(this._stored);
    this._setUnsaved(false);
    this._forgetUnseen();
    this._drawAgain();
    if (this._unsure === undefined) return;
    this._unsure = undefined;
    void this._fetchValue();
  }

  /** The step that a component starts with, and that later shows what the server has by now. */
  async _fetchValue(resolve?: Resolve): Promise<void> {
    await this._saving?.catch(() => {}); // it looks by itself
    const isLatest = this._loads.start();
    const element = await this._load();
    if (isLatest()) {
      if (element === undefined) this._setFailed(true);
      else this._learn(element);
    }
    resolve?.();
  }

  /** On whose behalf a value is loaded: a save needs it also when the page has been left. */
  protected get _asker(): Asker {
    const { parent, className } = this;
    return this._saving ? { parent, className } : this;
  }

  protected _setFailed(failed: boolean): void {
    if (this._data.api_error !== failed) this.data.api_error = failed;
  }

  /** After an edit. The change stays to be saved, also when the user writes the old value again. */
  protected _edited(): void {
    if (this._hasEdits()) this._setUnsaved(true);
  }

  /** After an edit that can be undone by another, such as a tick. */
  protected _compared(): void {
    this._setUnsaved(this._hasEdits());
  }

  protected _addRow(row: object): void {
    const name = newName();
    this._added[name] = copyOf(row);
    Object.assign(Object(this.data.pending_change), { [name]: row });
    this._drawAgain();
    this._edited();
  }

  /** For who writes one row after the other. */
  protected _addAndGoOn(): void {
    this._add?.();
    this.flush();
    this.jqDom.querySelector<HTMLElement>('[placeholder^="Add new"]')?.focus();
  }

  /** Hands over what is typed in a list's entry line, and adds it when its button is tapped. */
  protected _followEntry(line: Element, maxLength: number, onTyped: (text: string) => void): void {
    const area = part(line, 'textarea', HTMLTextAreaElement);
    const button = part(line, 'button', HTMLButtonElement);
    blockEnter(area);
    area.addEventListener('input', () => {
      const text = textIn(area, maxLength);
      onTyped(text);
      button.disabled = !text;
      this._compared();
    });
    button.addEventListener('click', () => this._addAndGoOn());
  }

  /** For rows that draw themselves afresh. */
  protected get _rowOptions() {
    return { isReadOnly: this._data.is_read_only, onEdited: () => this._edited() };
  }

  protected override _afterRender(element: HTMLElement): void {
    const { is_read_only, data_element, comp_def } = this._data;
    if (is_read_only) lockFields(element);
    if (data_element === undefined) tellUnloaded(element, comp_def.header_title);
    for (const { text, isDeleted } of this._unseen) {
      const done = isDeleted ? 'deleted' : 'written';
      element.append(
        markup`<div class="k7r-dm-unseen">Somebody else has ${done} meanwhile:<div>${this._shown(text)}</div></div>`.toElement(),
      );
    }
  }

  /** A text of the value, to be read only. */
  protected _shown(text: string): string | Markup {
    const isDate = /^\d\d-\d\d-\d{4}$/.test(text);
    return isDate
      ? this.parent.daxelMobileUtilities._parseAndFormatDateContent(text)
      : _convertAsciiToChar(text);
  }

  protected _drawAgain(): void {
    this.data.discard_changes = !this._data.discard_changes;
  }

  private async _save(): Promise<void> {
    await this._look();
    this._refillEmptied();
    const sent = copyOf(this._kept);
    if (!isSame(sent, this._stored)) {
      this._unsure = sent;
      if (await this._send(sent)) {
        this._stored = sent;
        this._unsure = undefined;
      } else {
        await this._look();
        if (this._unsure !== undefined) throw this._failure;
      }
    }
    this._forgetUnseen();
    this._share(sent);
    this._compared();
    this._sent?.(sent);
  }

  /** What the server has by now joins what the user has. */
  private async _look(): Promise<void> {
    this._loads.start();
    const element = await this._load();
    if (element === undefined) throw this._failure;
    this._learn(element);
    if (this._unseen.length === this._told) return;
    this._told = this._unseen.length;
    throw new ChangedElsewhere(this._data.comp_def.header_title);
  }

  private _learn(element: Loaded): void {
    const value = this._read(element);
    this._take(element, value);
    this._share(value);
  }

  /** What others who show the same have loaded or stored, too. */
  private _take(element: Loaded, value: Value): void {
    const { data_element: former } = this._data;
    if (isSame(element, former)) this._data.data_element = element;
    else this.data.data_element = element;
    const [stored, sent] = [this._stored, this._unsure ?? this._stored];
    const there = this._rowNames
      ? (nameRows(Object(value), [Object(stored), Object(sent)], this._rowNames) as Value)
      : value;
    const pending = joinVersions([there, stored, sent, this._kept], this._unseen);
    if (isSame(joinVersions([there, stored, sent, sent]), there)) this._unsure = undefined;
    this._stored = there;
    this._setFailed(false);
    const isChanged = !isSame(pending, this._kept);
    if (isChanged) this.data.pending_change = pending;
    if (isChanged || former === undefined || this._unseen.length > this._told) this._drawAgain();
    this._compared();
  }

  /** It reaches all fields that show the same, in another section or in a chart below. */
  private _share(value: Value): void {
    const { data_element: element } = this._data;
    for (const other of this._others) if (element && !other._saving) other._take(element, copyOf(value));
  }

  private get _others() {
    return [...editors].filter(other => other !== this && other._key === this._key);
  }

  /** Names what it shows. */
  private get _key(): string {
    const { element_type_id } = this._data.comp_def.daxel_options;
    return JSON.stringify([this.className, chartOf(this._data), String(element_type_id)]);
  }

  /** What the user has, without what is deleted. */
  private get _kept(): Value {
    const { pending_change } = this._data;
    const isList = typeof pending_change === 'object' && !Array.isArray(pending_change);
    if (!isList) return pending_change;
    const rows = Object.entries(Object(pending_change));
    return Object.fromEntries(rows.filter(([, row]) => !Object(row).delete_ind)) as Value;
  }

  private _hasEdits(): boolean {
    return this._entry.trim() !== '' || !isSame(this._kept, this._stored);
  }

  /** No row is without a text: the former one comes back. */
  private _refillEmptied(): void {
    if (!this._rowNames || this._rowNames.mayBeEmpty) return;
    const [text] = this._rowNames.content;
    for (const [name, row] of Object.entries<object>(Object(this._kept))) {
      if (Reflect.get(row, text).trim()) continue;
      const former = Reflect.get(Object(this._stored), name) ?? this._added[name];
      Reflect.set(Object(this._data.pending_change), name, { ...row, [text]: former[text] });
      this._drawAgain();
    }
  }

  private _forgetUnseen(): void {
    if (this._unseen.length > 0) this._drawAgain();
    this._unseen = [];
    this._told = 0;
  }

  private get _failure(): Error {
    return new Error(`${this.className} could not be saved`);
  }

  private _setUnsaved(unsaved: boolean): void {
    if (this._data.unsaved_changes !== unsaved) this.data.unsaved_changes = unsaved;
  }
}
