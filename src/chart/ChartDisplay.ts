import type { DateOptions } from '../app/DaxelMobileUtilities';
import { tryAsk } from '../app/requests/ask';
import type { ReplyOf, RequestOf, Resource } from '../app/requests/Resources';
import { ComponentBase, type Resolve } from '../framework';
import './component.css';
import { type PageComponentData, pageComponentFlags } from './PageComponent';
import { tellUnloaded } from './tellUnloaded';

/** A part of a chart that only shows: it loads once, when it is made. */
export abstract class ChartDisplay<D extends PageComponentData> extends ComponentBase<D> {
  constructor(
    ...[className, defaults, parent, data, options]: ConstructorParameters<typeof ComponentBase<D>>
  ) {
    const initList = [{ method: '_start', preventRender: true }];
    const own = { ...pageComponentFlags, ...defaults.data };
    super(className, { ...defaults, initList, data: own }, parent, data, options);
  }

  /** Loads what it shows. The view follows, also when that has failed. */
  protected abstract _fetch(): Promise<void>;

  async _start(resolve: Resolve): Promise<void> {
    await this._fetch();
    resolve();
  }

  protected get _patient() {
    const { person_id, encntr_id } = this._data;
    return { person_id, encntr_id };
  }

  /** For what a site shows under one of its data elements. Without a team the id stays as it is. */
  protected get _element() {
    const { team_id, service_cd, comp_def } = this._data;
    const element_type_id = comp_def.daxel_options.element_type_id ?? 0;
    return { ...this._patient, team_id, service_cd, element_type_id };
  }

  /** The answer, or nothing: then the chart's page hears of it. */
  protected async _load<R extends Resource>(
    method: string,
    resource: R,
    request: RequestOf<R>,
  ): Promise<ReplyOf<R> | undefined> {
    const reply = await tryAsk(this, method, resource, request);
    if (!reply) this.data.api_error = true;
    return reply;
  }

  protected override _afterRender(element: HTMLElement): void {
    const { api_error, comp_def } = this._data;
    if (api_error) tellUnloaded(element, comp_def.header_title);
  }

  /** A text with its dates in the order of the site. */
  protected readonly _localDates = (text: string, options?: DateOptions): string =>
    this.parent.daxelMobileUtilities._parseAndFormatDateContent(text, options);
}
