import type { DAXELMobile } from '../app/DAXELMobile';
import { screenClass } from '../start';
import type { Named } from './named';

/** Why these documents are rejected; nothing when the question was only closed. */
export function whyRejected(app: DAXELMobile, items: Named[]): Promise<string | undefined> {
  return new Promise(resolve => {
    const NotePopup = screenClass('DMClinicalNotePopup');
    const popup = new NotePopup(app, { items });
    app.showPopup(popup.render(), true, '', null, () => {
      const { is_reject_action_selected, reject_reason } = popup._data;
      resolve(is_reject_action_selected ? reject_reason : undefined);
    });
  });
}
