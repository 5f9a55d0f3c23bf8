import { part } from '../app/pages/part';
import { type ComponentBase, copyOf } from '../framework';
import { blockEnter } from './blockEnter';
import { EditableComponent, type EditableData } from './EditableComponent';
import type { Unseen, Versions } from './joinVersions';
import { joinRows, nameRows, newName, type RowKind, type Rows } from './rows';
import { textIn } from './textIn';

/** What a list gives each of its rows, which writes into the list's own record. */
export interface RowOptions {
  isReadOnly: boolean | undefined;
  onEdited(): void;
  onDeleted(): void;
}

/**
 * A field of a chart whose rows come and go. Most have a line in which the next row is written.
 *
 * A row keeps its record while it is on screen, so that nobody is interrupted who writes in it: its `uiBindings` draw what
 * others have changed, and the user's own edits go into `_data`, unnoticed.
 */
export abstract class EditableRows<
  D extends EditableData<Rows<Row>, Loaded>,
  Row extends object,
  Loaded extends object,
  Own extends object = object,
> extends EditableComponent<D, Rows<Row>, Loaded, Own> {
  protected abstract readonly _kind: RowKind<Row>;
  /** Rows as the user has added them. */
  private readonly _added: Rows<Row> = {};

  protected abstract _readRows(element: Loaded): Row[];
  /** What stands in the entry line as a row. */
  protected _newRow?(): Row;
  protected _clearEntry?(): void;

  /** The text in the entry line: an edit like any other, though it is no row yet. */
  protected get _entry(): string {
    return '';
  }

  override save(): Promise<void> {
    this._add();
    return super.save();
  }

  override discard(): void {
    if (this._data.unsaved_changes) this._clearEntry?.();
    super.discard();
  }

  /** Turns what stands in the entry line into a row. */
  protected _add(): void {
    if (!this._newRow || !this._entry.trim()) return;
    const [name, row] = [newName(), this._newRow()];
    this._added[name] = copyOf(row);
    this._clearEntry?.();
    this.data.pending_change = { ...this._data.pending_change, [name]: row };
    this.redraw();
    this._edited();
  }

  /** Hands over what is typed in the entry line, and adds it when its button is tapped. */
  protected _followEntry(line: Element, maxLength: number, onTyped: (text: string) => void): void {
    const area = part(line, 'textarea', HTMLTextAreaElement);
    blockEnter(area);
    area.addEventListener('input', () => {
      const text = textIn(area, maxLength);
      onTyped(text);
      part(line, '.k7r-dm-add', HTMLButtonElement).disabled = !text.trim();
      this._compared();
    });
    line.addEventListener('click', ({ target }) => {
      if (!(target instanceof Element && target.closest('.k7r-dm-add'))) return;
      this._add();
      this.flush();
      this.jqDom.querySelector<HTMLElement>('[placeholder^="Add new"]')?.focus(); // for the next one
    });
  }

  /** For `fillSlot`: a row that is still there keeps its view, with what is typed in it. */
  protected _rowsIn<C extends ComponentBase<Row>>(
    former: C[],
    create: (row: Row, options: RowOptions) => C,
    isWanted = (_name: string) => true,
  ): C[] {
    const rows = Object.entries(this.data.pending_change).filter(([name]) => isWanted(name));
    return rows.map(([name, row]) => {
      const onDeleted = () => this._delete(name);
      return former.find(({ data }) => data === row) ?? create(row, { ...this._rowOptions, onDeleted });
    });
  }

  protected override get _title(): string {
    return this._kind.edits[0];
  }

  protected override _read(element: Loaded): Rows<Row> {
    return Object.fromEntries(this._readRows(element).entries());
  }

  protected override _recognise(rows: Rows<Row>, sent: Rows<Row>): Rows<Row> {
    return nameRows(Object.values(rows), { stored: this._stored, sent }, this._kind);
  }

  protected override _join(versions: Versions<Rows<Row>>, unseen?: Unseen[]): Rows<Row> {
    return joinRows(versions, this._kind, unseen);
  }

  protected override _hasEdits(): boolean {
    return this._entry.trim() !== '' || super._hasEdits();
  }

  /** No row is without a text: the former one comes back. */
  protected override _complete(): void {
    const [text] = this._kind.edits;
    if (this._kind.mayBeEmpty) return;
    for (const [name, row] of Object.entries(this.data.pending_change)) {
      const former = this._stored[name] ?? this._added[name];
      if (former && !String(row[text]).trim()) row[text] = former[text];
    }
  }

  protected _delete(name: string): void {
    const { [name]: _gone, ...rows } = this._data.pending_change;
    this.data.pending_change = rows;
    this.redraw();
    this._edited();
    this.takeFocus();
  }
}
