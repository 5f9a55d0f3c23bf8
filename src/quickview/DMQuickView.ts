import { offerSubscription } from '../alerts/offerSubscription';
import type { DAXELMobile } from '../app/DAXELMobile';
import type { DateOptions } from '../app/DaxelMobileUtilities';
import { part } from '../app/pages/part';
import { insist } from '../app/requests/insist';
import type { RequestOf } from '../app/requests/Resources';
import { parseRecord, textOf } from '../app/requests/reading';
import { sheetOf, showPage } from '../app/text/foreignPage';
import { tellSideways } from '../app/text/tellSideways';
import { onNewDay } from '../chart/onNewDay';
import {
  chartOf,
  type PageComponentData,
  type PageComponentPlace,
  pageComponentFlags,
} from '../chart/PageComponent';
import type { PageLayout } from '../chart/resources';
import {
  ComponentBase,
  type ComponentDefaults,
  type ComponentOptions,
  opaque,
  type Resolve,
} from '../framework';
import { pages } from '../ui';
import { DMFishboneQV } from './DMFishboneQV';
import fishboneStyle from './DMFishboneQV.css?inline';
import { DMFlowsheetQV } from './DMFlowsheetQV';
import { DMGenericTextQV } from './DMGenericTextQV';
import { DMIOTableQV } from './DMIOTableQV';
import './DMQuickView.css';
import template from './DMQuickView.html?raw';
import type { QuickViewWidget, QuickViewWidgetData } from './QuickViewWidget';
import widgetStyle from './quickViewWidgets.css?inline';
import reportStyle from './report.css?inline';
import { fetchReportFile, NoSuchFile } from './reportFile';
import { fillReport, reportValues } from './reportTemplate';
import type { QuickViewReply } from './resources';
import { linkSections } from './sectionLinks';

interface QuickViewData extends PageComponentData {
  page_layout?: PageLayout;
  data_template: QuickViewReply;
  html_template: string;
  css_template: string;
  /** False when one of the site's files has not come. */
  quick_view_available: boolean;
  /** For an instant, what the user wants to see: a section, or "component:" and its title. */
  section_selected: string;
  /** The chart's other components wait for it. */
  quickview_rendered: boolean;
}

const defaults: ComponentDefaults<DMQuickView> = {
  templates: { k7r_tpl_dm_quick_view: template },
  initList: [
    { method: '_fetchDataTemplate', preventRender: true },
    { method: '_fetchHtmlTemplate', preventRender: true },
    { method: '_fetchCSSTemplate', preventRender: true },
  ],
  data: {
    ...pageComponentFlags,
    data_template: {},
    html_template: '',
    css_template: '',
    quick_view_available: true,
    section_selected: '',
    quickview_rendered: false,
  },
};

const ownStyle = sheetOf([reportStyle, widgetStyle, fishboneStyle].join('\n'));

type WidgetClass = new (parent: DAXELMobile, data: QuickViewWidgetData) => QuickViewWidget;

/** By the `field` of a placeholder. All others are texts. */
const widgetClasses = new Map<string, WidgetClass>([
  ['io', DMIOTableQV],
  ['intake_output', DMIOTableQV],
  ['result_flowsheet', DMFlowsheetQV],
  ['fishbone_chem7', DMFishboneQV],
  ['fishbone_cbc', DMFishboneQV],
  ['fishbone_coag', DMFishboneQV],
  ['fishbone_hepatic', DMFishboneQV],
]);

/** Fields that only give their place a name, for the site's style sheet. */
const plainTags = new Map([
  ...['meds_meds', 'meds_drips', 'meds_prn', 'meds_abx', 'meds_list'].map(field => [field, 'meds'] as const),
  ...['tubes_lines_drains', 'history_list', 'event_list', 'check_list', 'issue_plan_list', 'task_list'].map(
    field => [field, field.replaceAll('_', '-')] as const,
  ),
]);

/** What a chart opens with: a report that the site has written, filled with the patient's data. */
export class DMQuickView extends ComponentBase<QuickViewData> {
  private readonly _options: Record<string, unknown>;
  private readonly _widgets: QuickViewWidget[] = [];

  constructor(
    parent: DAXELMobile,
    data: PageComponentPlace & { page_layout?: PageLayout },
    options?: ComponentOptions,
  ) {
    super('DMQuickView', defaults, parent, data, options);
    this._options = parseRecord(data.comp_def.comp_options);
    onNewDay(this, () => this.redraw());
  }

  async _fetchDataTemplate(resolve: Resolve): Promise<void> {
    const reply = await insist(this, '_fetchDataTemplate', '/pt_data/quick_view/get', this._request(), {
      action: 'retrieve quick view details',
      dialog: {
        error_title: 'Unable to Load Handoff Data',
        error_description:
          'This is likely due to poor internet connectivity. Check your connection and try again or go back to the patient list.',
      },
    });
    if (reply) {
      this.data.data_template = opaque(reply);
      resolve();
    } else {
      this._leaveChart();
    }
  }

  _fetchHtmlTemplate(resolve: Resolve): Promise<void> {
    return this._fetchFile('html', resolve);
  }

  _fetchCSSTemplate(resolve: Resolve): Promise<void> {
    return this._fetchFile('css', resolve);
  }

  protected override _render(): HTMLElement {
    for (const widget of this._widgets.splice(0)) widget.destroy();
    if (this._data.quick_view_available) {
      try {
        return this._renderReport();
      } catch (error) {
        this.parent.reportFailure(error, { component: this.className, method: '_render' });
      }
    }
    return this._renderView({ quick_view_is_not_available: true });
  }

  protected override _afterRender(): void {
    this.data.quickview_rendered = true;
  }

  private _request(): RequestOf<'/pt_data/quick_view/get'> {
    const { speciality_class, speciality_type } = this._options;
    return {
      ...chartOf(this._data),
      sub_team_id: this._data.sub_team_id || 0,
      ...(speciality_class !== undefined && { specialty_class: textOf(speciality_class) }),
      ...(speciality_type !== undefined && { specialty_type: textOf(speciality_type) }),
    };
  }

  /** Of several requests that have failed together, the first leaves the chart, and none when the user has gone on. */
  private _leaveChart(): void {
    const page = this.jqDom.closest<HTMLElement>('.ui-page');
    if (page && page === pages.active) this.parent.closePage(page);
    else this.data.api_error = true;
  }

  private async _fetchFile(kind: 'html' | 'css', resolve: Resolve): Promise<void> {
    const { parent, signal } = this;
    try {
      const text = await fetchReportFile(parent, this._options[`${kind}_file`], signal);
      if (kind === 'css' ? isPage(text) : !text.trim()) throw new Error('The file holds something else.');
      this.data[`${kind}_template`] = text;
    } catch (error) {
      if (signal.aborted) return;
      this.data.quick_view_available = false;
      if (!(error instanceof NoSuchFile)) this.data.api_error = true; // trying again may help
      const message = error instanceof Error ? error.message : String(error);
      const failure = `Fetch ${kind.toUpperCase()} templates failed. ${message}`;
      console.error(failure);
      parent.reportError(failure, 'PROMISE_FAILED');
    }
    resolve();
  }

  private _renderView(view: object): HTMLElement {
    const { header_title } = this._data.comp_def;
    return this.renderTemplate('k7r_tpl_dm_quick_view', { header_title, ...view });
  }

  private _renderReport(): HTMLElement {
    const { parent } = this;
    const { data_template, html_template, css_template, page_layout } = this._data;
    const localDates = (text: string, options?: DateOptions) =>
      parent.daxelMobileUtilities._parseAndFormatDateContent(text, options);
    const { report, css } = fillReport(html_template, reportValues(data_template, localDates));
    const view = this._renderView({});
    const frame = part(view, 'foreign-page', HTMLElement);
    const container = showPage(frame, report.toFragment(), `${css}\n${css_template}`, ownStyle);
    container.className = 'brox_ke_rnd_quick_view_container';
    container.tabIndex = 0; // it may scroll sideways
    this._fillPlaceholders(container);
    linkSections(container, page_layout?.compdef ?? [], destination => {
      this.data.section_selected = destination;
      this.data.section_selected = '';
    });
    const regions = container.querySelectorAll<HTMLElement>('[role="region"]');
    for (const region of [container, ...regions]) {
      keepSideways(region);
      tellSideways(region);
    }
    offerSubscription(parent, container, this._data);
    return view;
  }

  private _fillPlaceholders(container: HTMLElement): void {
    for (const placeholder of container.querySelectorAll('div[field]')) {
      if (!container.contains(placeholder)) continue; // one around it has taken its place
      const tag = plainTags.get(placeholder.getAttribute('field') ?? '');
      placeholder.replaceWith(tag ? renamed(placeholder, tag) : this._createWidget(placeholder));
    }
  }

  /** One that fails leaves its place empty. */
  private _createWidget({ attributes }: Element): HTMLElement | string {
    const { person_id, encntr_id, data_template } = this._data;
    const given = Object.fromEntries([...attributes].map(({ name, value }) => [name, value]));
    const field = given.field ?? '';
    const Widget = widgetClasses.get(field) ?? DMGenericTextQV;
    try {
      const widget = new Widget(this.parent, {
        ...given,
        field,
        person_id,
        encntr_id,
        data_element: data_template,
      });
      this._widgets.push(this.keepChild(widget));
      return widget.render();
    } catch (error) {
      this.parent.reportFailure(error, { component: this.className, method: '_createWidget' });
      return '';
    }
  }
}

/** A style sheet may stand within comment marks, but begins with no other tag. */
function isPage(text: string): boolean {
  return /^\s*<(?!!--)/.test(text.replace(/<!--[\s\S]*?-->/g, ''));
}

/** A finger that moves what is wider than the screen opens no panel of the page. */
function keepSideways(region: Element): void {
  region.addEventListener('pointerdown', press => {
    if (region.scrollWidth > region.clientWidth) press.stopPropagation();
  });
}

function renamed(element: Element, tag: string): HTMLElement {
  const copy = document.createElement(tag);
  for (const { name, value } of element.attributes) copy.setAttribute(name, value);
  copy.append(...element.childNodes);
  return copy;
}
