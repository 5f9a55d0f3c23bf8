import { numberOf } from '../app/requests/reading';
import type { SiteConfig } from '../app/session/sessionResources';
import { entriesToShow, isHeader, isQuickView } from '../chart/layout';
import type { DMHandoffPageComponent, PageComponentPlace } from '../chart/PageComponent';
import type { ComponentDefinition, PageLayout } from '../chart/resources';
import { type AnyComponent, copyOf, loadingSpinner, renderTemplate, watch } from '../framework';
import { markup } from '../ui';
import { componentClass } from './componentClasses';
import { keepTaps } from './keepTaps';

interface Listener {
  /** A component has been made, has edits or has failed to load, or no more so. */
  componentsChanged(): void;
  /** The quick view leads to a section or component. */
  sectionWished(choice: string): void;
}

interface Entry {
  definition: ComponentDefinition;
  component?: DMHandoffPageComponent;
  /** It could not even be made. */
  isBroken?: boolean;
}

const spinner = renderTemplate(loadingSpinner);

/**
 * The components of one patient's layout. The quick view comes first; once it has been drawn, the others are made,
 * all of them, and each keeps its life while other sections are shown.
 */
export class LayoutComponents {
  /** Holds what is shown. */
  readonly element = markup`<div class="k7r-dm-handoff-components"></div>`.toElement();
  private _entries: Entry[] = [];
  private _place: Omit<PageComponentPlace, 'comp_def'> | undefined;
  private _layout: PageLayout | undefined;
  private _choice = '';
  private _stopWaiting = () => {};
  private readonly _drawn = new WeakSet<DMHandoffPageComponent>();

  constructor(
    private readonly _page: AnyComponent,
    private readonly _listener: Listener,
  ) {
    _page.own(keepTaps(this.element));
  }

  get all(): DMHandoffPageComponent[] {
    return this._entries.flatMap(({ component }) => component ?? []);
  }

  /** Something of the chart is missing. */
  get haveFailed(): boolean {
    return this._entries.some(hasFailed);
  }

  /** Ends those of the patient before. */
  setUp(layout: PageLayout, place: Omit<PageComponentPlace, 'comp_def'>): void {
    this.clear();
    this._layout = layout;
    this._place = place;
    this._entries = layout.compdef
      .filter(entry => isSupported(entry, this._page.parent.config))
      .map(definition => ({ definition }));
    const first = this._entries.filter(({ definition }) => isHeader(definition) || isQuickView(definition));
    for (const entry of first) this._make(entry);
    if (!first.some(({ definition, component }) => component && isQuickView(definition))) this.makeAll();
    this.show(this._choice);
  }

  clear(): void {
    this._stopWaiting();
    this.element.replaceChildren(spinner.toElement());
    for (const component of this.all) component.destroy();
    this._entries = [];
    this._layout = undefined;
  }

  /** Without waiting for the quick view any longer. */
  makeAll(): void {
    this._stopWaiting();
    for (const entry of this._entries) if (!entry.component && !entry.isBroken) this._make(entry);
    this._listener.componentsChanged();
  }

  /** Shows a section, a component or, for an empty text, what a chart opens with. */
  show(choice: string): void {
    this._choice = choice;
    if (!this._layout) return;
    if (choice) this.makeAll();
    const wanted = new Set(
      entriesToShow(
        this._entries.map(({ definition }) => definition),
        choice,
      ),
    );
    const shown = this._entries.filter(({ definition }) => wanted.has(definition));
    const views = shown.flatMap(({ component }) => (component ? this._viewOf(component) : []));
    const isSame =
      views.length === this.element.children.length && views.every(view => this.element.contains(view));
    if (!isSame) this.element.replaceChildren(...views);
  }

  /** What shows a component: its title, or its section where another one has that title, too. */
  choiceOf(component: DMHandoffPageComponent): string {
    const definitions = this._entries.map(({ definition }) => definition);
    const own = this._entries.find(entry => entry.component === component)?.definition;
    const sections = definitions.filter(isHeader).map(({ header_title }) => header_title);
    const choices = [`component:${own?.header_title}`, ...sections];
    return choices.find(choice => own && entriesToShow(definitions, choice).includes(own)) ?? '';
  }

  /** Makes those anew that could not be loaded. One with edits keeps them. False: some could not be tried again. */
  retry(): boolean {
    for (const component of this.all) component.retry?.();
    return this._makeAgain(this._entries.filter(hasFailed));
  }

  /** What they show may be hours old. */
  renew(): void {
    this._makeAgain(this._entries.filter(({ component }) => component));
  }

  private _makeAgain(entries: Entry[]): boolean {
    const free = entries.filter(({ component }) => !component?._data.unsaved_changes);
    for (const entry of free) {
      entry.component?.destroy();
      this._make(entry);
    }
    this.show(this._choice);
    this._listener.componentsChanged();
    return free.length === entries.length;
  }

  private _make(entry: Entry): void {
    const { definition } = entry;
    const { _place: place, _layout: layout } = this;
    const Component = componentClass(definition);
    if (!Component || !place || !layout) return;
    const data = {
      ...place,
      comp_def: definition,
      ...(isQuickView(definition) && { page_layout: copyOf(layout) }),
    };
    const { parent, className } = this._page;
    entry.component = undefined;
    try {
      const component = new Component(parent, data, {
        element_options: definition.daxel_options.element_options,
      });
      entry.component = component;
      watch<object>(component.data, ([change]) => change && this._hear(change), component);
    } catch (error) {
      parent.reportFailure(error, { component: className, method: '_setupComponents' }); // the others are made
    }
    entry.isBroken = !entry.component;
  }

  private _hear({ path, value }: { path: string; value: unknown }): void {
    if (path === 'unsaved_changes' || path === 'api_error') this._listener.componentsChanged();
    if (path === 'section_selected' && typeof value === 'string' && value)
      this._listener.sectionWished(value);
    if (path !== 'quickview_rendered' || !value) return;
    this._stopWaiting();
    this._stopWaiting = this._page.timeout(() => this.makeAll(), 500);
  }

  private _viewOf(component: DMHandoffPageComponent): HTMLElement {
    if (this._drawn.has(component)) return component.jqDom;
    this._drawn.add(component);
    return component.render();
  }
}

function hasFailed({ component, isBroken }: Entry): boolean {
  return isBroken || component?._data.api_error === true;
}

function isSupported(entry: ComponentDefinition, config: SiteConfig): boolean {
  const { comp_class, daxel_options } = entry;
  if (comp_class === 'k7r.daxel.AcuityComponent' && numberOf(config.const_acuity_element_type_id) <= 0) {
    console.warn('Without const_acuity_element_type_id no chart has an acuity.');
    return false;
  }
  if (componentClass(entry)) return true;
  if (comp_class === 'k7r.daxel.BannerComponent') return false; // every chart has its banner
  const kind =
    comp_class === 'k7r.daxel.InputComponent'
      ? `element type ${daxel_options.element_type} of the component class ${comp_class}`
      : `component class ${comp_class}`;
  console.warn(`The ${kind} is not supported by DAXEL Mobile.`);
  return false;
}
