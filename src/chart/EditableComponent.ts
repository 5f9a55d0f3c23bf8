import type { Asker } from '../app/requests/ask';
import { Entry } from '../app/requests/journal';
import { Latest } from '../app/requests/Latest';
import { textOf } from '../app/requests/reading';
import { ComponentBase, copyOf, type Resolve } from '../framework';
import { _convertAsciiToChar } from '../records/storedText';
import { type Markup, markup } from '../ui';
import { intoRecords, isSame, joinVersions, type Unseen, type Versions } from './joinVersions';
import { lockFields } from './lockFields';
import { ChangedElsewhere } from './notSaved';
import {
  chartOf,
  type DMHandoffPageComponent,
  type PageComponentData,
  pageComponentFlags,
} from './PageComponent';
import { tellUnloaded } from './tellUnloaded';

export interface EditableData<Value, Loaded> extends PageComponentData {
  /** As it was loaded; undefined until then. */
  data_element: Loaded | undefined;
  /** All that the user can change, as the user has it now. */
  pending_change: Value;
}

const wordsOfUnseen: Record<Unseen['how'], string> = {
  written: 'Somebody else has written meanwhile:',
  deleted: 'Somebody else has deleted meanwhile:',
  missing:
    'You have sent this before, and it is not there now. Somebody else may have deleted or reworded it:',
};

/** In milliseconds. Who has waited longer for a look can't rely on what it has shown. */
const longLook = 250;

/** In all charts that are open. */
const editors = new Set<EditableComponent<EditableData<unknown, object>, unknown, object>>();

/**
 * What every field of a chart shares that can be written in. `Loaded` is what the server tells of it, and `Value` all
 * that the user can change of that, as one text or record. A class adds its view, its limits and how that value travels.
 * Texts are kept as people read them.
 *
 * A save looks first at what the server has by now. What others have changed joins what the user has; where both have
 * changed the same, both are on screen, and the next save or discard decides. A save whose answer is lost looks again:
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
  readonly draft = new Entry('Chart', this._data.encntr_id);
  /** The value as the server has it. */
  protected _stored: Value;
  /** The user has written again what was there: it is sent all the same. */
  protected _isRenewed = false;
  /** What was sent, while nobody knows whether the server has stored all of it. */
  private _unsure: Value | undefined;
  /** No answer has come to that, and nobody has looked since. */
  private _isUnheard = false;
  private _unseen: Unseen[] = [];
  /** A save has stopped for all of them. */
  private _isTold = true;
  private readonly _loads = new Latest();
  private _saving: Promise<void> | undefined;

  constructor(
    ...[className, defaults, parent, data, options]: ConstructorParameters<typeof ComponentBase<D, Own>>
  ) {
    const initList = [{ method: '_fetchValue', preventRender: true }];
    const own = { ...pageComponentFlags, data_element: undefined, ...defaults.data };
    super(className, { ...defaults, initList, data: own }, parent, data, options);
    this._stored = copyOf(this._data.pending_change);
    editors.add(this);
    // After the session no save ends: nobody may wait for it, or find its texts here.
    const { session } = this.parent;
    const end = session.own(() => editors.delete(this));
    this.signal.addEventListener('abort', async () => {
      const { _saving: saving } = this;
      await Promise.allSettled([saving]);
      end();
      if (session.ended) return;
      if (saving) void this.draft.tell();
      else this.draft.strike();
    });
  }

  /** Asks the server, on behalf of `_asker`; nothing when that has failed. */
  protected abstract _load(): Promise<Loaded | undefined>;
  /** What the user can change of that. */
  protected abstract _read(element: Loaded): Value;
  /** Sends a value; whether the server has stored it. */
  protected abstract _send(value: Value): Promise<boolean>;
  /** The server has stored this. It may be older than what the user has typed by now. */
  protected _sent?(value: Value): void;

  save(): Promise<void> {
    if (this._saving) return this._saving;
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
    this.data.pending_change = intoRecords(this.data.pending_change, copyOf(this._stored));
    this._isRenewed = false;
    this._setUnsaved(false);
    this._forgetUnseen();
    this.redraw();
    if (this._unsure === undefined) return;
    this._unsure = undefined;
    void this._fetchValue();
  }

  tellAgain(): void {
    this._isTold = this._unseen.length === 0;
  }

  /** Whoever works by keyboard or ear goes on where they have written when the button that they have pressed is gone. */
  takeFocus(): void {
    this.flush();
    if (document.activeElement?.closest('main')) return; // they write on already
    const title = this.jqDom.querySelector<HTMLElement>('h2, input');
    if (title?.matches('h2')) title.tabIndex = -1;
    title?.focus({ preventScroll: true });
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
    this.data.api_error = failed;
  }

  /** After an edit. The change stays to be saved, also when the user writes the old value again. */
  protected _edited(): void {
    if (this._hasEdits()) this._setUnsaved(true);
  }

  /** After an edit that can be undone by another, such as a tick. */
  protected _compared(): void {
    this._setUnsaved(this._hasEdits());
  }

  /** For rows that draw themselves afresh. */
  protected get _rowOptions() {
    return { isReadOnly: this._data.is_read_only, onEdited: () => this._edited() };
  }

  /** The row of an edit, for `fillSlot`: it stays with what is typed in it, and shows what is known by now. */
  protected _rowOf<R extends ComponentBase<{ pending_change: object; data_element?: object }>>(
    former: R[],
    { pending_change, data_element }: Pick<R['_data'], 'pending_change' | 'data_element'>,
    create: () => R,
  ): R {
    const place = former.findIndex(({ data }) => data.pending_change === pending_change);
    const [row] = place < 0 ? [] : former.splice(place, 1); // the parts of one order share an edit, and each has its row
    if (!row) return create();
    if (!isSame(row._data.data_element, data_element)) row.data.data_element = data_element;
    return row;
  }

  protected override _afterRender(element: HTMLElement): void {
    const { is_read_only, data_element, comp_def } = this._data;
    if (is_read_only) lockFields(element);
    if (data_element === undefined) tellUnloaded(element, comp_def.header_title);
    for (const [how, words] of Object.entries(wordsOfUnseen)) {
      const unseen = this._unseen.filter(it => it.how === how);
      const told = markup`<div class="k7r-dm-unseen ui-in-sight">${words}${unseen.map(it => this._tell(it))}</div>`;
      if (unseen.length > 0) element.append(told.toElement());
    }
  }

  private _tell({ value, holder, member }: Unseen): Markup {
    const name = member !== this._title && textOf(Reflect.get(holder, this._title));
    return markup`<div>${name && markup`<b>${_convertAsciiToChar(name)}</b> `}${this._shown(value, member)}</div>`;
  }

  /** The member that tells one row or entry from the others. */
  protected get _title(): string {
    return 'name';
  }

  /** What others have written, to be read only. */
  protected _shown(value: unknown, member: string): string | Markup {
    const text = _convertAsciiToChar(String(value));
    const isDate = member === 'eventdate';
    return isDate ? this.parent.daxelMobileUtilities._parseAndFormatDateContent(text) : text;
  }

  /** What the server has, with what the user has made of it. */
  protected _join(versions: Versions<Value>, unseen?: Unseen[]): Value {
    return joinVersions(versions, unseen);
  }

  protected _hasEdits(): boolean {
    return this._isRenewed || !isSame(this._data.pending_change, this._stored);
  }

  /** Before what the user has is sent. */
  protected _complete?(): void;
  /** It was sent, and is not stored. */
  protected _tellUnsaved?(): void;

  private async _save(): Promise<void> {
    const start = performance.now();
    await this._look();
    if (performance.now() - start > longLook && this._hasEdits()) await this._look();
    this._complete?.();
    const sent = copyOf(this._data.pending_change);
    if (this._isRenewed || !isSame(sent, this._stored)) {
      this._unsure = sent;
      if (await this._send(sent)) {
        this._stored = sent;
        this._unsure = undefined;
        this._isRenewed = false;
        this._share(sent);
      } else {
        this._isUnheard = this.draft.mayBeDone;
        await this._look();
        if (this._unsure !== undefined || this._isRenewed) {
          this._tellUnsaved?.();
          throw this._failure;
        }
      }
    }
    this._forgetUnseen();
    this._compared();
    this._sent?.(sent);
  }

  /** What the server has by now joins what the user has. */
  private async _look(): Promise<void> {
    this._loads.start();
    const element = await this._load();
    if (element === undefined) throw this._failure;
    this._learn(element);
    if (this._isTold) return;
    this._isTold = true;
    throw new ChangedElsewhere(this._data.comp_def.header_title, this._data.unsaved_changes);
  }

  private _learn(element: Loaded): void {
    const value = this._read(element);
    this._take(element, value);
    this._share(value);
  }

  /** What others who show the same have loaded or stored, too. */
  private _take(element: Loaded, value: Value): void {
    const { data_element: former, pending_change } = this._data;
    const isTouched = !isSame(element, former);
    if (isTouched) this.data.data_element = element;
    const sent = this._unsure ?? this._stored;
    const there = this._recognise(value, sent);
    const isDoubtful = this._isUnheard && isTouched;
    this._isUnheard = false;
    const versions = { there, stored: this._stored, sent, pending: pending_change, isDoubtful };
    const unseen: Unseen[] = [];
    const joined = copyOf(this._join(versions, unseen));
    if (this._unsure !== undefined) {
      const wanted = this._join({ ...versions, pending: sent });
      this._unsure = isSame(wanted, there) ? undefined : copyOf(wanted);
    }
    this._stored = there;
    this._setFailed(false);
    this._note(unseen);
    const isChanged = !isSame(joined, pending_change);
    if (isChanged) this.data.pending_change = intoRecords(this.data.pending_change, joined);
    this._isRenewed &&= !isChanged;
    if (isChanged || former === undefined || unseen.length > 0) this.redraw();
    this._compared();
  }

  /** A list finds its rows again in what was loaded. */
  protected _recognise(value: Value, _sent: Value): Value {
    return value;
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

  /** What was written later takes the place of what stood there before. */
  private _note(unseen: Unseen[]): void {
    if (unseen.length === 0) return;
    const spotOf = ({ holder, member }: Unseen) => `${Reflect.get(holder, this._title)} ${member}`;
    const spots = unseen.map(spotOf);
    this._unseen = [...this._unseen.filter(it => !spots.includes(spotOf(it))), ...unseen];
    this._isTold = false;
  }

  private _forgetUnseen(): void {
    if (this._unseen.length > 0) this.redraw();
    this._unseen = [];
    this._isTold = true;
  }

  private get _failure(): Error {
    return new Error(`${this.className} could not be saved`);
  }

  private _setUnsaved(unsaved: boolean): void {
    if (unsaved) this.draft.begin();
    else this.draft.strike();
    this.data.unsaved_changes = unsaved;
  }
}
