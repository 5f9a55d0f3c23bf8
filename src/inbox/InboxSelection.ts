import type { CheckedInboxItem } from '../inboxitems/CheckedInboxItem';
import type { InboxRow } from '../inboxitems/InboxRow';
import type { InboxItem } from '../inboxitems/items';

interface SelectionOwner {
  readonly data: { checked_inbox_items: CheckedInboxItem[] };
  readonly rows: { readonly shown: readonly InboxRow[] };
}

/** The items whose boxes are ticked. `checked_inbox_items` of the list tells of them, in the order in which they were ticked. */
export class InboxSelection {
  /** With what they said when they were ticked. */
  private readonly _items = new Map<InboxItem, string>();

  constructor(private readonly _list: SelectionOwner) {}

  has(item: InboxItem): boolean {
    return this._items.has(item);
  }

  check(rows: readonly InboxRow[], isChecked: boolean): void {
    for (const row of rows) {
      if (!row.checkedItem || this.has(row._data) === isChecked) continue;
      if (isChecked) this._items.set(row._data, row.checkedItem().subject);
      else this._items.delete(row._data);
      row.showCheck();
    }
    this.tell();
  }

  /** After a change in an item, or of the items that are listed. */
  tell(): void {
    const { data } = this._list;
    if (this._items.size === 0 && data.checked_inbox_items.length === 0) return;
    const rows = new Map(this._list.rows.shown.map(row => [row._data, row]));
    for (const [item, subject] of this._items) {
      const row = rows.get(item);
      const checked = row?.checkedItem?.();
      // Among twenty orders nobody notices that one has another dose by now.
      const isOther = checked && checked.order_id > 0 && checked.subject !== subject;
      if (checked && !isOther) continue;
      this._items.delete(item);
      row?.showCheck();
    }
    data.checked_inbox_items = [...this._items.keys()].flatMap(item => rows.get(item)?.checkedItem?.() ?? []);
  }
}
