import type { DAXELMobile } from '../app/DAXELMobile';
import { part } from '../app/part';
import { ComponentBase, type ComponentDefaults } from '../framework';
import { announce, onSwipe } from '../ui';
import './DMPatientListOverlay.css';
import { declineIntroduction } from '../navigation/introduction';
import template from './DMPatientListOverlay.html?raw';

const screens = [
  { title: 'Navigating the Patient List' },
  {
    title: 'Patient List Views & Functions',
    rows: [
      { icon: 'hand', text: 'TAP Patient Name to display QuickView' },
      {
        icon: 'add-patient',
        caption: 'Add Patient',
        text: 'TAP "Add Patient" to add a new patient to the list',
      },
      {
        icon: 'caret-down',
        caption: 'Day',
        text: 'TAP "DAY" to cycle list views: Night View, Task View, Day View...',
      },
    ],
  },
  {
    title: 'Patient List Views & Functions',
    rows: [
      { icon: 'search', caption: 'Search', text: 'TAP "Search" to search by: any text' },
      { icon: 'person', caption: 'Sort', text: 'TAP "Sort" to sort by: Patient Name or Location' },
      {
        face: 'All',
        caption: 'Show',
        text: 'TAP "Show" in task list view to filter tasks by: Day, Night, Not Set, All..',
      },
    ],
  },
];

interface OverlayData {
  /** The page's own key: false once the user has read enough. */
  show_overlay: boolean;
  overlay_screen: number;
}

const defaults: ComponentDefaults<DMPatientListOverlay> = {
  tagName: 'patient-list-overlay',
  templates: { k7r_tpl_dm_patient_list_overlay: template },
  uiBindings: {
    overlay_screen: [
      '.k7r-jq-dm-patient-list-overlay-screen',
      '.k7r-jq-dm-patient-list-overlay-dots',
      '.k7r-jq-dm-patient-list-overlay-buttons',
    ],
  },
  data: { overlay_screen: 0 },
};

/** Explains the page to those who are new to it. */
export class DMPatientListOverlay extends ComponentBase<OverlayData> {
  constructor(parent: DAXELMobile, data: Pick<OverlayData, 'show_overlay'>) {
    super('DMPatientListOverlay', defaults, parent, data);
    this.init();
  }

  protected override _render(parts?: readonly string[]): HTMLElement {
    const { overlay_screen: current } = this._data;
    const element = this.renderTemplate('k7r_tpl_dm_patient_list_overlay', {
      ...screens[current],
      is_first: current === 0,
      is_last: current === screens.length - 1,
      dots: screens.map((_, index) => ({ index, number: index + 1, current: index === current })),
    });
    if (parts) return element;

    element.addEventListener('click', ({ target }) => {
      const button = target instanceof Element && target.closest<HTMLElement>('button');
      if (!button) return;
      const { screen, step, ok } = button.dataset;
      if (ok !== undefined) this.close();
      else this._show(screen === undefined ? this._data.overlay_screen + Number(step) : Number(screen));
    });
    onSwipe(element, direction => this._show(this._data.overlay_screen + (direction === 'left' ? 1 : -1)));
    return element;
  }

  close(): void {
    if (part(this.jqDom, 'input', HTMLInputElement).checked) declineIntroduction();
    this.data.show_overlay = false;
  }

  private _show(screen: number): void {
    if (!screens[screen]) return;
    this.data.overlay_screen = screen;
    this.flush();
    this.jqDom.scrollTop = 0;
    // On the first and last screen the button that led there is disabled.
    if (document.activeElement === document.body) part(this.jqDom, '[data-ok]', HTMLElement).focus();
    announce(part(this.jqDom, '.k7r-jq-dm-patient-list-overlay-screen', HTMLElement).textContent);
  }
}
