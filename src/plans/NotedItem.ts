import { lockFields } from '../chart/lockFields';
import { followNote, noteField } from '../fields/rowNotes';
import { ComponentBase, type ComponentDefaults, type Resolve } from '../framework';
import { _convertAsciiToChar } from '../records/storedText';
import type { Markup } from '../ui';

/** What the user can change of a row, as its list keeps it. */
export interface NotedEdit {
  /** Whose notes they are. */
  name: string;
  notes: string;
  dontprint: number;
}

export function notedEdit({ name, notes, dontprint }: NotedEdit): NotedEdit {
  return { name, notes: _convertAsciiToChar(notes), dontprint };
}

export interface NotedData {
  data_element: object;
  /** The list's own record. */
  pending_change: NotedEdit;
  /** Null until the user opens or closes it: then it follows the note. */
  show_notes: boolean | null;
}

export interface NotedOptions {
  isReadOnly: boolean | undefined;
  onEdited(): void;
}

/** What the rows draw afresh: what others have changed, too. */
export const notedDefaults = {
  uiBindings: { show_notes: true, data_element: true, 'pending_change.dontprint': true },
  dataBindings: { 'pending_change.notes': { methods: ['_showNote'] } },
  data: { show_notes: null },
} satisfies Partial<ComponentDefaults<NotedItem<NotedData>>>;

/** A row with a note that opens below it. */
export abstract class NotedItem<D extends NotedData> extends ComponentBase<D, NotedOptions> {
  protected get _isOpen(): boolean {
    return this._data.show_notes ?? this._data.pending_change.notes !== '';
  }

  protected _noteOptions(whose: string): { has_note: boolean; is_open: boolean; notes: Markup | null } {
    const { notes } = this._data.pending_change;
    return {
      has_note: notes !== '',
      is_open: this._isOpen,
      notes: this._isOpen ? noteField(notes, whose) : null,
    };
  }

  protected _followNote(element: HTMLElement): void {
    const button = element.querySelector('[data-notes]');
    followNote(element, notes => {
      this.data.pending_change.notes = notes; // another part of the same order may show it, too
      if (button) button.ariaPressed = String(notes !== '');
      this._edited();
    });
    button?.addEventListener('click', () => {
      this.data.show_notes = button.ariaExpanded !== 'true'; // a note that has just been cleared is still open
    });
  }

  /** What others have written, or the user at another row. Where it was typed it is on screen already. */
  _showNote(resolve: Resolve): void {
    if (this.jqDom.querySelector('textarea')?.value !== this._data.pending_change.notes) this.redraw();
    resolve();
  }

  protected override _afterRender(element: HTMLElement): void {
    if (this.options.isReadOnly) lockFields(element);
  }

  protected _edited(): void {
    this.options.onEdited?.();
  }
}
