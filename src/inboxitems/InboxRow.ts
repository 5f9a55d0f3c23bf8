import type { DAXELMobile } from '../app/DAXELMobile';
import { ComponentBase, type ComponentDefaults } from '../framework';
import type { DMInboxPatientDemographics } from '../inbox/DMInboxPatientDemographics';
import { readWrittenDate } from '../records/dates';
import { screenClass } from '../start';
import { type Markup, type MarkupPart, markup } from '../ui';
import type { CheckedInboxItem } from './CheckedInboxItem';
import template from './InboxRow.html?raw';
import './InboxRow.css';
import { type InboxItem, type ItemPatient, itemKey, nameOf, patientOf, subjectOf } from './items';
import type { PreferredVendor } from './preferredVendor';

/** What the list lends each of its rows. */
export interface RowList {
  /** Writes who a patient is, as the site wants it in this folder. */
  readonly patientLine: Pick<DMInboxPatientDemographics, 'write'>;
  /** Writes when an item came, where the list has a way of its own. */
  dateOf?(sent: string): string;
  /** Whose button alerts offer; null: no button. */
  readonly vendor: PreferredVendor | null;
  isChecked(item: InboxItem): boolean;
  /** Nothing is left to do with it: it leaves the list, and the folders are counted anew. */
  remove(item: InboxItem): void;
}

/** What a row shows. Texts are texts: only `markup` and `sanitise` bring in more. */
export interface RowFace {
  isUnread: boolean;
  isDismissed?: boolean;
  /** As the server writes it: "MM/DD/YYYY HH:mm:ss" */
  sent: string;
  /** Its states (`ui-state`, see lists.css) and what it is. It stands in a button: `span`, `b`, `br` and icons. */
  what: MarkupPart;
  /** In place of the patient's line, for what is about nobody: a `b` first. */
  who?: Markup;
  /** A short word below the check box. */
  label?: string;
  /** Of the row's element, where others look for it. */
  id?: string;
}

/** A button that shows when the row is slid aside, and in the menu of the row. */
export interface RowAction {
  icon: string;
  label: string;
  /** It refuses, deletes or mutes something. */
  isDanger?: boolean;
  /** A second line below the label. */
  note?: string;
  act(): void;
}

export interface RowActions {
  /** A swipe to the right brings them out. */
  start: RowAction[];
  /** A swipe to the left. */
  end: RowAction[];
}

export type RowArguments<Item extends InboxItem> = [parent: DAXELMobile, item: Item, list: RowList];

const defaults: ComponentDefaults<InboxRow> = {
  // Its indentation would be thousands of empty texts in a long list.
  templates: { k7r_tpl_dm_inbox_list_item_container: template.replace(/\n\s*/g, '') },
  // What slides aside stays open. That it has been seen shows nowhere.
  uiBindings: { '/^(?!seen_ind)/': ['.ui-swipe-content'] },
};

/**
 * A row of the inbox. It shows one record, which the list owns: there are no copies. What a row, a page it opened or the
 * list writes through `row.data` shows at once, and the list hears of it. The list does all that is the same for every
 * row: taps, holds, swipes, check boxes, the menu, the sign-in before any of them. So a row says only this:
 *
 *     export class DMInboxListItemOrders extends FolderRow {
 *       constructor(...args: RowArguments<MessageCenterItem>) {
 *         super('DMInboxListItemOrders', ...args);
 *       }
 *
 *       face(): RowFace {
 *         const { subject, order_detail } = this._data;
 *         return { ...this.itemFace, what: markup`${subject}<br>${order_detail.detail_display}` };
 *       }
 *
 *       get actions(): RowActions {
 *         const sign = { icon: 'sign', label: 'Co-sign', act: () => this._coSign() };
 *         return { start: [...this.quickView, sign], end: [] };
 *       }
 *
 *       open(): void { … }
 *     }
 *
 * `folderRows` and `makeRow` name the class of each kind of item.
 */
export abstract class InboxRow<Item extends InboxItem = InboxItem> extends ComponentBase<Item> {
  private _chart: InstanceType<ReturnType<typeof chartOpener>> | undefined;
  private _preparedAt = 0;

  constructor(
    className: string,
    parent: DAXELMobile,
    item: Item,
    protected readonly list: RowList,
  ) {
    super(className, defaults, parent, item);
  }

  abstract face(): RowFace;
  /** Asked for anew whenever they are about to show. */
  abstract get actions(): RowActions;
  /** What a tap does. */
  abstract open(): void;
  /** What holding the row down does. */
  hold?(): void;
  /** Runs once, when the row has been in sight after its user has moved the list. */
  seen?(): void;
  /** What the actions for many items need of it; without it the row has no check box. */
  checkedItem?(): CheckedInboxItem;

  get patient(): ItemPatient {
    return patientOf(this._data);
  }

  /** A tap leaves the check boxes as they are. */
  get keepsChecks(): boolean {
    return false;
  }

  /** Which one it is of those that a patient may have. */
  get title(): string {
    return '';
  }

  /** For what only a screen reader names. */
  get whose(): string {
    return [nameOf(this.patient), this.title].filter(Boolean).join(': ') || subjectOf(this._data);
  }

  showCheck(): void {
    const box = this.jqDom.querySelector<HTMLInputElement>('.k7r-dm-inbox-box > input');
    if (box) box.checked = this.list.isChecked(this._data);
  }

  /** The button that opens the patient's chart, where there is one. */
  protected get quickView(): RowAction[] {
    const { encntr_id, person_id } = this.patient;
    if (!(encntr_id > 0) || person_id === 0) return [];
    return [
      { icon: 'quickview', label: 'QuickView', act: () => void this.prepareChart()?.openHandoffPage() },
    ];
  }

  /**
   * The chart's look-ups start when the button comes in sight. They count for a minute: the row may stay for hours, and
   * its patient go to another team.
   */
  prepareChart() {
    const { encntr_id, person_id, encntr_class, encntr_type, disch_dt_tm } = this.patient;
    if (encntr_id > 0 && Math.abs(Date.now() - this._preparedAt) > 60_000) {
      this._preparedAt = Date.now();
      const Opener = chartOpener();
      const visit = { encntr_id, person_id, encntr_class, encntr_type, disch_dt_tm };
      this._chart = new Opener(this.parent, visit);
      this.registerChild(this._chart, 'open-handoff-utility');
    }
    return this._chart;
  }

  /** What is pressed stays as it is until it is let go: the tap would be lost. */
  override flush(): void {
    if (this.jqDom.matches(':active')) this.timeout(() => this.flush(), 100);
    else super.flush();
  }

  protected override _render(): HTMLElement {
    const { who, id = `k7r-dm-inbox-${itemKey(this._data)}`, ...face } = this.face();
    const { list, parent } = this;
    return this.renderTemplate('k7r_tpl_dm_inbox_list_item_container', {
      ...face,
      id, // who comes back to the list finds the focus at the same row
      what: markup`${face.what}`,
      who: who ?? list.patientLine.write(this.patient),
      sent:
        list.dateOf?.(face.sent) ??
        parent.daxelMobileUtilities._addDateFormatByCriteria(readWrittenDate(face.sent)),
      whose: this.whose,
      hasBox: Boolean(this.checkedItem),
      canBeHeld: Boolean(this.hold),
      isChecked: list.isChecked(this._data),
    });
  }
}

const chartOpener = () => screenClass('DMOpenHandoffUtility');
