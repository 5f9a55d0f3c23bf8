import { type Markup, markup } from './Markup';
import { openPopup } from './Popup';

export interface MenuEntry {
  icon?: string;
  label: string;
  /** Beside the label: a number, a second line. */
  note?: Markup | false;
  isDanger?: boolean;
  /** The one of several that holds now. */
  isCurrent?: boolean;
  /** Of an entry that is switched on and off. */
  isOn?: boolean;
  act(): void;
}

/** Rows to choose from: at an element, or in a sheet at the lower edge. The menu closes before what was chosen begins. */
export function openMenu(
  entries: readonly MenuEntry[],
  { label, head, at }: { label: string; head?: Markup; at?: Element },
): void {
  const menu = markup`
    <div>${head && markup`<p class="ui-menu-head">${head}</p>`}${entries.map(
      ({ icon, label, note, isDanger, isCurrent, isOn }) => markup`
        <button type="button" class="${isDanger && 'ui-danger'}"${isCurrent && markup` aria-current="true"`}${isOn !== undefined && markup` aria-pressed="${String(isOn)}"`}>
          ${icon && markup`<ui-icon name="${icon}"></ui-icon>`}${label}${note}${isOn && markup`<ui-icon name="check"></ui-icon>`}</button>`,
    )}</div>`.toElement();
  const popup = openPopup(menu, { at, menu: true, dim: true, label });
  for (const [index, button] of menu.querySelectorAll('button').entries())
    button.addEventListener('click', () => {
      popup.close();
      entries[index]?.act();
    });
}
