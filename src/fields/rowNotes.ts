import { type Markup, markup } from '../ui';
import './rowNotes.css';
import { textIn } from '../chart/textIn';

/** The field for a note below a row. */
export function noteField(note: string, whose: string): Markup {
  return markup`
    <div class="k7r-dm-row-note">
      <label><small>Notes:</small>
        <textarea class="ui-input" data-growing rows="1" aria-label="Notes on ${whose}">
${note}</textarea>
      </label>
      <button type="button" class="ui-icon-button" aria-label="Clear the notes on ${whose}"><ui-icon name="clear"></ui-icon></button>
    </div>`;
}

const maxLength = 250;

/** Hands over what is typed into the note of a row, cut to what can be stored. */
export function followNote(row: HTMLElement, onTyped: (note: string) => void): void {
  const area = row.querySelector<HTMLTextAreaElement>('.k7r-dm-row-note textarea');
  if (!area) return;
  area.addEventListener('input', () => onTyped(textIn(area, maxLength)));
  row.querySelector('.k7r-dm-row-note button')?.addEventListener('click', () => {
    if (!area.value) return;
    area.value = '';
    area.dispatchEvent(new Event('input'));
    area.focus();
  });
}
