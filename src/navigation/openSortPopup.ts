import type { DAXELMobile } from '../app/DAXELMobile';
import { closePopup, markup } from '../ui';
import './openSortPopup.css';

type SortDirection = 'ASC' | 'DSC';

interface SortPopupOptions<Key extends string> {
  title: string;
  question: string;
  /** Names the group of choices, and the ids and classes of its controls. */
  group: string;
  idPrefix: string;
  buttonClass: string;
  choices: { key: Key; label: string; icon: string }[];
  /** The order as it is. */
  key: Key | null;
  direction: SortDirection | null;
  onSort(key: Key, direction: SortDirection): void;
}

/** Asks how a list shall be sorted. */
export function openSortPopup<Key extends string>(app: DAXELMobile, options: SortPopupOptions<Key>): void {
  const { title, question, group, idPrefix, buttonClass, choices, key, direction, onSort } = options;
  const popup = markup`
    <div class="k7r-dm-sort-popup">
      <button type="button" class="ui-icon-button" data-close aria-label="Close"><ui-icon name="close"></ui-icon></button>
      <h2>${title}</h2>
      <fieldset class="ui-choices">
        <legend>${question}</legend>
        ${choices.map(
          choice => markup`
            <label class="ui-check">
              <input type="radio" name="${group}" id="${idPrefix}${choice.key}" value="${choice.key}"
                ${choice.key === key && markup`checked`}>
              <ui-icon name="${choice.icon}"></ui-icon>${choice.label}
            </label>`,
        )}
      </fieldset>
      <div class="ui-buttons"></div>
    </div>`.toElement();

  const directions = [
    { value: 'ASC', label: 'Ascending', icon: 'ascending', name: 'asc' },
    { value: 'DSC', label: 'Descending', icon: 'descending', name: 'dsc' },
  ] as const;
  for (const { value, label, icon, name } of directions) {
    const button = markup`
      <button type="button" class="ui-button ${buttonClass}-${name}-btn" aria-pressed="${String(value === direction)}">
        <ui-icon name="${icon}"></ui-icon>${label}
      </button>`.toElement();
    button.classList.toggle('k7r-dm-pt-list-sort-selected', value === direction);
    button.addEventListener('click', () => {
      const chosen = popup.querySelector<HTMLInputElement>('input:checked')?.value;
      const choice = choices.find(offered => offered.key === chosen);
      if (!choice) return;
      closePopup();
      onSort(choice.key, value);
    });
    popup.querySelector('.ui-buttons')?.append(button);
  }
  app.showPopup(popup, true);
}
