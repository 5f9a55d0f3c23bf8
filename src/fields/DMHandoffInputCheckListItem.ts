import type { DAXELMobile } from '../app/DAXELMobile';
import { lockFields } from '../chart/lockFields';
import { onNewDay } from '../chart/onNewDay';
import { ComponentBase, type ComponentDefaults, type ComponentOptions } from '../framework';
import { hasSmartData } from './askSmartData';
import template from './DMHandoffInputCheckListItem.html?raw';
import type { InputValue } from './dataElements';
import { followNote, noteField } from './rowNotes';
import { smartText } from './smartData';

/** What the user can change of an option. */
export interface CheckRow {
  /** The option's. */
  name: string;
  value_checked_ind: 0 | 1;
  /** Its notes, as people read them. */
  value: string;
  eventdate: string;
  eventtime: string;
}

interface CheckListItemData {
  data_element: InputValue | undefined;
  /** The list's own record. */
  pending_change: CheckRow;
  /** A text stands in its place until it has come, or where it could not be loaded. */
  smartData: object | string | undefined;
  show_notes: boolean;
}

interface CheckListItemOptions {
  isReadOnly: boolean | undefined;
  onEdited(): void;
}

const defaults: ComponentDefaults<DMHandoffInputCheckListItem> = {
  templates: { k7r_tpl_dm_handoff_input_checklist_item: template },
  // It comes late: the box and the notes stay as they are, under the finger too.
  uiBindings: {
    show_notes: true,
    smartData: ['.k7r-dm-smart-data'],
    // As others have changed them: the user's own edits are on screen already.
    'pending_change.value': true,
    'pending_change.value_checked_ind': true,
  },
  data: { show_notes: false },
};

/** One option of a checklist: a tick, notes, and what is known of it now. */
export class DMHandoffInputCheckListItem extends ComponentBase<CheckListItemData, CheckListItemOptions> {
  constructor(
    parent: DAXELMobile,
    data: Omit<CheckListItemData, 'show_notes'>,
    options: ComponentOptions<CheckListItemOptions>,
  ) {
    super('DMHandoffInputCheckListItem', defaults, parent, data, options);
    this.init();
  }

  protected override _init(): void {
    onNewDay(this, () => this.redraw('.k7r-dm-smart-data'));
  }

  protected override _render(): HTMLElement {
    const view = this._buildDataOptionsTpl();
    const element = this.renderTemplate('k7r_tpl_dm_handoff_input_checklist_item', view);
    this.parent._jqmEnhance(element);
    this._setupEvents(element);
    return element;
  }

  protected override _afterRender(element: HTMLElement): void {
    if (this.options.isReadOnly) lockFields(element);
  }

  _buildDataOptionsTpl() {
    const { data_element, smartData, ...data } = this._data;
    const { name, value, value_checked_ind } = data.pending_change;
    const localDates = (date: string) => this.parent.daxelMobileUtilities._parseAndFormatDateContent(date);
    return {
      name,
      is_checked: value_checked_ind === 1,
      is_smart: data_element !== undefined && hasSmartData(data_element),
      ...(data_element && typeof smartData === 'object'
        ? smartText(data_element, smartData, localDates)
        : { text: smartData ?? '', mark: undefined }),
      has_note: value !== '',
      is_open: data.show_notes,
      notes: data.show_notes ? noteField(value, name) : null,
    };
  }

  _setupEvents(element: HTMLElement): void {
    const { data } = this;
    const edited = () => this.options.onEdited?.();
    const box = element.querySelector<HTMLInputElement>('input[type=checkbox]');
    box?.addEventListener('change', () => {
      this._data.pending_change.value_checked_ind = box.checked ? 1 : 0;
      edited();
    });
    followNote(element, note => {
      this._data.pending_change.value = note;
      edited();
    });
    element.querySelector('[data-notes]')?.addEventListener('click', () => {
      data.show_notes = !data.show_notes;
    });
  }
}
