import { isHeader, isQuickView } from '../chart/layout';
import type { PageLayout } from '../chart/resources';
import { loadingSpinner, renderTemplate, watch } from '../framework';
import { markup, onTap, SidePanel } from '../ui';

interface SectionData {
  /** Absent while it is on its way. */
  page_layout: PageLayout | undefined;
  /** Empty: what the chart opens with. */
  section_selected: string;
}

/** Slides in from the right with the sections of the chart. */
export class DMHandoffSelectSection {
  private _panel: SidePanel | undefined;

  /** The record is the page's own: what is chosen goes into it. */
  constructor(readonly data: SectionData) {}

  open(): void {
    const element = markup`<div class="k7r-jq-dm-handoff-select-section-panel"></div>`.toElement();
    const draw = () => element.replaceChildren(this._render());
    onTap(
      element,
      (_tap, { dataset }) => {
        this.close();
        this.data.section_selected = dataset.section ?? '';
      },
      { on: '[data-section]' },
    );
    draw();
    const stopWatching = watch<object>(this.data, draw, { batch: true });
    const panel = new SidePanel(element, {
      side: 'right',
      label: 'Sections',
      onClosed: () => {
        stopWatching();
        panel.dispose();
      },
    });
    this._panel = panel;
    panel.open();
  }

  close(): void {
    this._panel?.close();
  }

  private _render(): DocumentFragment {
    const { page_layout, section_selected } = this.data;
    if (!page_layout) return renderTemplate(loadingSpinner).toFragment();
    const entries = page_layout.compdef;
    const sections = [
      { title: entries.some(isQuickView) ? 'Quick View' : 'All sections', section: '' },
      ...entries.filter(isHeader).map(({ header_title }) => ({ title: header_title, section: header_title })),
    ];
    return markup`
      <h2>Select a section:</h2>
      <ul class="ui-list">${sections.map(
        ({ title, section }) => markup`
        <li><button type="button" class="ui-row" data-section="${section}" ${section === section_selected && markup`aria-current="true"`}>${title}</button></li>`,
      )}</ul>`.toFragment();
  }
}
