import { ComponentBase, copyOf } from '../framework';
import { lockFields } from './lockFields';
import type { DMHandoffPageComponent, PageComponentData } from './PageComponent';

export interface EditableData extends PageComponentData {
  /** Flipped to draw what is stored again. */
  discard_changes: boolean;
}

export const editableFlags = { api_error: false, unsaved_changes: false, discard_changes: false };

/**
 * What every field of a chart shares that can be written in. `Value` is all that the user can change, as one text,
 * record or list; a class adds its view, its limits and how that value travels.
 *
 * Only what was sent counts as stored: what is typed while a save is under way stays to be saved. Once the server has
 * stored an update, `save()` never rejects, whatever fails afterwards.
 */
export abstract class EditableComponent<D extends EditableData, Value, Own extends object = object>
  extends ComponentBase<D, Own>
  implements DMHandoffPageComponent
{
  private _saving: Promise<void> | undefined;

  /** The value as the user has it now. */
  protected abstract _pending(): Value;
  /** The same as the server has it. */
  protected abstract _stored(): Value;
  /** Sends a value; whether the server has stored it. */
  protected abstract _send(value: Value): Promise<boolean>;
  /** The server has stored `value`. It may be older than what the user has typed by now. */
  protected abstract _accept(value: Value): void;
  /** Puts what is stored in the place of the user's edits. */
  protected abstract _restore(): void;
  /** What follows a save, such as loading anew. */
  protected _afterSave?(): void | Promise<void>;

  save(): Promise<void> {
    if (this._saving) return this._saving;
    if (!this._data.unsaved_changes) return Promise.resolve();
    this._saving = this._save().finally(() => {
      this._saving = undefined;
    });
    return this._saving;
  }

  discard(): void {
    if (!this._data.unsaved_changes) return;
    this._restore();
    this._setUnsaved(false);
    this.data.discard_changes = !this._data.discard_changes;
  }

  /** After an edit. The change stays to be saved, also when the user writes the old value again. */
  protected _edited(): void {
    if (this._hasEdits()) this._setUnsaved(true);
  }

  /** After an edit that can be undone by another, such as a tick. */
  protected _compared(): void {
    this._setUnsaved(this._hasEdits());
  }

  protected _hasEdits(): boolean {
    return JSON.stringify(this._pending()) !== JSON.stringify(this._stored());
  }

  protected override _afterRender(element: HTMLElement): void {
    if (this._data.is_read_only) lockFields(element);
  }

  private async _save(): Promise<void> {
    const sent = copyOf(this._pending());
    if (!(await this._send(sent))) throw new Error(`${this.className} could not be saved`);
    this._accept(sent);
    this._compared();
    try {
      await this._afterSave?.();
    } catch (error) {
      reportError(error);
      this.data.api_error = true;
    }
  }

  private _setUnsaved(unsaved: boolean): void {
    if (this._data.unsaved_changes !== unsaved) this.data.unsaved_changes = unsaved;
  }
}
