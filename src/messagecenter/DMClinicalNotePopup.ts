import type { DAXELMobile } from '../app/DAXELMobile';
import { part } from '../app/pages/part';
import { blockEnter } from '../chart/blockEnter';
import { textIn } from '../chart/textIn';
import { ComponentBase, type ComponentDefaults } from '../framework';
import template from './DMClinicalNotePopup.html?raw';
import { setUpItemsPopup } from './itemsPopup';
import type { Named } from './named';

interface ClinicalNotePopupData {
  /** The documents to reject. */
  items: Named[];
  /** In its stored form. */
  max_length: number;
  reject_reason: string;
  /** The answer: turns true with "Reject". */
  is_reject_action_selected: boolean;
}

const defaults: ComponentDefaults<DMClinicalNotePopup> = {
  templates: { k7r_tpl_dm_clinical_note_popup: template },
  uiBindings: { reject_reason: ['.ui-buttons'] },
  data: { items: [], max_length: 250, reject_reason: '', is_reject_action_selected: false },
};

/** Asks why documents are rejected. */
export class DMClinicalNotePopup extends ComponentBase<ClinicalNotePopupData> {
  constructor(parent: DAXELMobile, data: Partial<ClinicalNotePopupData>) {
    super('DMClinicalNotePopup', defaults, parent, data);
    this.init();
  }

  protected override _render(): HTMLElement {
    const { items, reject_reason, max_length } = this._data;
    const view = { ...this._data, can_reject: reject_reason.length > 5 };
    const popup = this.renderTemplate('k7r_tpl_dm_clinical_note_popup', view);
    setUpItemsPopup(popup, items, () => {
      this.data.is_reject_action_selected = true;
    });
    const area = part(popup, 'textarea', HTMLTextAreaElement);
    blockEnter(area);
    area.addEventListener('input', () => {
      this.data.reject_reason = textIn(area, max_length);
    });
    return popup;
  }
}
