import type { Asker } from '../app/requests/ask';
import { Latest } from '../app/requests/Latest';
import { ComponentBase, copyOf, type Resolve } from '../framework';
import { type Markup, markup } from '../ui';
import { isSame, joinVersions, type RowNames, type Unseen } from './joinVersions';
import { lockFields } from './lockFields';
import { ChangedElsewhere } from './notSaved';
import type { DMHandoffPageComponent, PageComponentData } from './PageComponent';

export interface EditableData<Value> extends PageComponentData {
  /** All that the user can change, as the user has it now. */
  pending_change: Value;
  /** Flipped to draw what is stored again. */
  discard_changes: boolean;
}

export const editableFlags = { api_error: false, unsaved_changes: false, discard_changes: false };

/**
 * What every field of a chart shares that can be written in. `Value` is all that the user can change, as one text,
 * record or list of rows; a class adds its view, its limits and how that value travels. Texts are kept as people read
 * them. Rows keep their places: one that the user deletes is marked, one that is new is stored as deleted.
 *
 * A save looks first at what the server has by now. What others have changed joins what the user has; where both have
 * changed one text, both are on screen, and the next save or discard decides. A save whose answer is lost looks again:
 * what has arrived is not sent a second time.
 *
 * Only what was sent counts as stored: what is typed while a save is under way stays to be saved. Once the server has
 * stored an update, `save()` never rejects, whatever fails afterwards.
 */
export abstract class EditableComponent<D extends EditableData<Value>, Value, Own extends object = object>
  extends ComponentBase<D, Own>
  implements DMHandoffPageComponent
{
  /** The value as the server has it. */
  protected _stored: Value;
  /** For a list whose rows come and go. */
  protected readonly _rowNames?: RowNames;
  /** What was sent, while nobody knows whether the server has stored it. */
  private _sentLast: Value | undefined;
  /** What others have written where the user writes, too. The next save that finds it stops, and tells of it. */
  private _unseen: Unseen[] = [];
  private _isTold = false;
  protected readonly _loads = new Latest();
  private _saving: Promise<void> | undefined;

  constructor(...args: ConstructorParameters<typeof ComponentBase<D, Own>>) {
    super(...args);
    this._stored = copyOf(this._data.pending_change);
  }

  /** Asks the server for the value, on behalf of `_asker`; nothing when that has failed. */
  protected _load?(): Promise<Value | undefined>;
  /** The server has this, as it has told. */
  protected _known?(value: Value): void;
  /** Sends a value; whether the server has stored it. */
  protected abstract _send(value: Value): Promise<boolean>;
  /** The server has stored this. It may be older than what the user has typed by now. */
  protected _sent?(value: Value): void;
  /** What follows a save, such as loading anew. */
  protected _afterSave?(): void | Promise<void>;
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
    this._saving = Promise.resolve()
      .then(() => this._save())
      .finally(() => {
        this._saving = undefined;
      });
    return this._saving;
  }

  discard(): void {
    if (!this._data.unsaved_changes) return;
    const isKnown = this._sentLast === undefined;
    this._sentLast = undefined;
    this._unseen = [];
    this._isTold = false;
    this._data.pending_change = copyOf(this._stored);
    this._setUnsaved(false);
    this._drawAgain();
    if (!isKnown) void this._fetchValue();
  }

  /** The step that a component starts with, and that later shows what the server has by now. */
  async _fetchValue(resolve?: Resolve): Promise<void> {
    const isLatest = this._loads.start();
    const there = await this._load?.();
    if (isLatest()) {
      if (there === undefined) this._setFailed(true);
      else this._learn(there);
    }
    resolve?.();
  }

  /** On whose behalf a value is loaded: a save needs it also when the page has been left. */
  protected get _asker(): Asker {
    const { parent, className } = this;
    return this._saving ? { parent, className } : this;
  }

  /** What was loaded. What the user has changed stays on top of it. */
  protected _take(there: Value): void {
    const { pending_change } = this._data;
    const versions = { stored: this._stored, sent: this._sentLast, pending: pending_change };
    const { stored, sent, pending, unseen } = joinVersions(there, versions, this._rowNames);
    this._stored = stored;
    this._sentLast = sent;
    this._unseen.push(...unseen);
    if (unseen.length > 0 || JSON.stringify(pending) !== JSON.stringify(pending_change)) {
      this.data.pending_change = pending;
      this._drawAgain();
    }
    this._compared();
    this._setFailed(false);
  }

  /** What was loaded, and what the user has it as now. */
  protected _replace(stored: Value, pending: Value): void {
    this._stored = stored;
    this.data.pending_change = pending;
    this._compared();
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

  /** For who writes one row after the other. */
  protected _addAndGoOn(): void {
    this._add?.();
    this.flush();
    this.jqDom.querySelector<HTMLElement>('[placeholder^="Add new"]')?.focus();
  }

  /** For rows that draw themselves afresh. */
  protected get _rowOptions() {
    return { isReadOnly: this._data.is_read_only, onEdited: () => this._edited() };
  }

  protected override _afterRender(element: HTMLElement): void {
    if (this._data.is_read_only) lockFields(element);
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
    return isDate ? this.parent.daxelMobileUtilities._parseAndFormatDateContent(text) : text;
  }

  private _hasEdits(): boolean {
    return this._entry.trim() !== '' || !isSame(this._data.pending_change, this._stored);
  }

  protected async _save(): Promise<void> {
    if (this._isTold) {
      this._unseen = []; // the user has seen it, and saves
      this._drawAgain();
    }
    await this._look();
    this._refillEmptied();
    const sent = copyOf(this._data.pending_change);
    if (!isSame(sent, this._stored)) {
      this._sentLast = sent;
      if (await this._send(sent)) {
        this._stored = withLaterRows(sent, this._stored);
      } else {
        await this._look();
        if (!this._load || !isSame(this._data.pending_change, this._stored)) throw this._failure;
      }
    }
    this._sentLast = undefined;
    this._sent?.(sent);
    this._known?.(withoutDeleted(sent));
    this._compared();
    if (this.signal.aborted) return;
    try {
      // What a component asks for ends with it, unanswered.
      const ended = new Promise<void>(resolve => this.own(resolve));
      await Promise.race([this._afterSave?.(), ended]);
    } catch (error) {
      reportError(error);
      this._setFailed(true);
    }
  }

  /** What the server has by now joins what the user has. */
  private async _look(): Promise<void> {
    if (!this._load) return;
    this._loads.start();
    const there = await this._load();
    if (there === undefined) throw this._failure;
    this._learn(there);
    this._isTold = this._unseen.length > 0;
    if (this._isTold) throw new ChangedElsewhere(this._data.comp_def.header_title);
  }

  /** No row is without a text: the former one comes back. */
  private _refillEmptied(): void {
    const { pending_change: rows } = this._data;
    const text = this._rowNames?.content[0];
    if (!text || !Array.isArray(rows)) return;
    const stored = Object(this._stored);
    const emptied = [...rows.entries()].filter(([, row]) => !row.delete_ind && !row[text].trim());
    for (const [place, row] of emptied) rows[place] = { ...row, [text]: stored[place][text] };
    if (emptied.length > 0) this._drawAgain();
  }

  private _learn(there: Value): void {
    this._take(there);
    this._known?.(there);
  }

  private get _failure(): Error {
    return new Error(`${this.className} could not be saved`);
  }

  private _drawAgain(): void {
    this.data.discard_changes = !this._data.discard_changes;
  }

  private _setUnsaved(unsaved: boolean): void {
    if (this._data.unsaved_changes !== unsaved) this.data.unsaved_changes = unsaved;
  }
}

/** Rows that were added while the others were on their way are not stored yet. */
function withLaterRows<Value>(sent: Value, stored: Value): Value {
  return Array.isArray(sent) && Array.isArray(stored)
    ? ([...sent, ...stored.slice(sent.length)] as Value)
    : sent;
}

function withoutDeleted<Value>(value: Value): Value {
  return Array.isArray(value) ? (value.filter(row => !row.delete_ind) as Value) : value;
}
