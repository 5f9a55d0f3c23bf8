import { ComponentBase, copyOf } from '../framework';
import { lockFields } from './lockFields';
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
 * Only what was sent counts as stored: what is typed while a save is under way stays to be saved. Once the server has
 * stored an update, `save()` never rejects, whatever fails afterwards.
 */
export abstract class EditableComponent<D extends EditableData<Value>, Value, Own extends object = object>
  extends ComponentBase<D, Own>
  implements DMHandoffPageComponent
{
  /** The value as the server has it. */
  protected _stored: Value;
  private _saving: Promise<void> | undefined;

  constructor(...args: ConstructorParameters<typeof ComponentBase<D, Own>>) {
    super(...args);
    this._stored = copyOf(this._data.pending_change);
  }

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
    this._saving = this._save().finally(() => {
      this._saving = undefined;
    });
    return this._saving;
  }

  discard(): void {
    if (!this._data.unsaved_changes) return;
    this._data.pending_change = copyOf(this._stored);
    this._setUnsaved(false);
    this.data.discard_changes = !this._data.discard_changes;
  }

  /** What was loaded. An edit that isn't saved yet stays on screen. */
  protected _take(value: Value): void {
    this._stored = value;
    if (!this._data.unsaved_changes) this.data.pending_change = copyOf(value);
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
  }

  private _hasEdits(): boolean {
    const { pending_change } = this._data;
    return this._entry.trim() !== '' || JSON.stringify(pending_change) !== JSON.stringify(this._stored);
  }

  private async _save(): Promise<void> {
    const sent = copyOf(this._data.pending_change);
    if (!(await this._send(sent))) throw new Error(`${this.className} could not be saved`);
    this._stored = withLaterRows(sent, this._stored);
    this._sent?.(sent);
    this._compared();
    if (this.signal.aborted) return;
    try {
      // What a component asks for ends with it, unanswered.
      const ended = new Promise(resolve => this.signal.addEventListener('abort', resolve));
      await Promise.race([this._afterSave?.(), ended]);
    } catch (error) {
      reportError(error);
      this._setFailed(true);
    }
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
