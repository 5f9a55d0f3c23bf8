import dayjs from 'dayjs';
import type { DAXELMobile } from '../app/DAXELMobile';
import { textOf } from '../app/requests/reading';
import type { ComponentDefaults } from '../framework';
import { type Markup, markup } from '../ui';
import { type FishboneDays, fishboneDays, shownLabValue } from './batteries';
import template from './DMFishboneQV.html?raw';
import type { ChartedResult } from './elements';
import { fishboneKinds } from './fishboneKinds';
import { QuickViewWidget, type QuickViewWidgetData } from './QuickViewWidget';

const defaults: ComponentDefaults<DMFishboneQV> = {
  templates: { k7r_tpl_dm_quickview_fishbone: template },
};

/** A line may break after it. */
const arrow = markup`<span class="k7r-dm-quickview-fishbone-report_result_gray k7r-dm-quickview-fishbone-date-text">→</span><wbr>`;
const nothing = markup`&nbsp;`;

/** One laboratory diagram: today's most complete battery, and before it yesterday's where the site wants that. */
export class DMFishboneQV extends QuickViewWidget {
  private readonly _kind: NonNullable<ReturnType<typeof fishboneKinds.get>>;

  constructor(parent: DAXELMobile, data: QuickViewWidgetData) {
    const kind = fishboneKinds.get(data.field) ?? { flag: '', places: [] };
    const names = kind.places.map(({ element }) => element);
    super('DMFishboneQV', defaults, parent, data, names);
    this._kind = kind;
    this.init();
  }

  protected override _draw(now: Date): HTMLElement {
    return this.renderTemplate('k7r_tpl_dm_quickview_fishbone', this._buildDataOptionsTpl(now));
  }

  _buildDataOptionsTpl(now: Date) {
    const { flag, places } = this._kind;
    const names = places.map(({ element }) => element);
    const days = fishboneDays(this._data.data_element, names, textOf(this._data.time_limit), now);
    const [show_prior, show_dates] = [this._isOn('show_prior'), this._isOn('show_dates')];
    const cells = places.map(({ element, key, label, prior }): [string, Markup] => {
      const values = {
        last: days.today?.results.get(element),
        prior: days.yesterday?.results.get(element),
      };
      return [key, cellOf(label, values, show_prior && prior !== 'never' && (prior ?? 'before'), show_dates)];
    });
    return {
      [flag]: true,
      show_chem3: this._isOn('show_chem3'),
      show_prior,
      show_dates,
      arrow,
      last_date: this._dateOf(days.today, 'b'),
      prior_date: this._dateOf(days.yesterday, 'i'),
      ...Object.fromEntries(cells),
    };
  }

  /** Any text but "false" says yes. */
  private _isOn(name: string): boolean {
    return !['', 'false'].includes(textOf(this._data[name]));
  }

  private _dateOf(battery: FishboneDays['today'], tag: 'b' | 'i'): Markup {
    if (!battery) return nothing;
    const date = this._localDates(dayjs(battery.date).format('MM/DD HH:mm'));
    return tag === 'b' ? markup`<b>${date}</b>` : markup`<i class="report_result_gray">${date}</i>`;
  }
}

const item = 'k7r-jq-dm-quickview-fishbone-report_result';

function partOf(type: 'last' | 'prior', { value, event_id }: ChartedResult, text: Markup): Markup {
  const name = type === 'last' ? `${item}_prior_item` : `${item}_item`;
  const id = event_id && markup` event_id="${event_id}"`;
  return markup`<span class="${name}" type="${type}" value="${value}"${id}>${text}</span>`;
}

function cellOf(
  label: string,
  values: Partial<Record<'last' | 'prior', ChartedResult>>,
  place: 'before' | 'above' | false,
  isPriorGray: boolean,
): Markup {
  const last = values.last?.value ? values.last : undefined;
  const prior = values.prior?.value ? values.prior : undefined;
  const shownPrior = place && prior;
  if (!last && !shownPrior) return markup`<div>${Array(6).fill(nothing)}</div>`;
  const lastPart = last && partOf('last', last, markup`<b>${shownLabValue(last.value ?? '')}</b>`);
  const priorText = shownPrior && shownLabValue(shownPrior.value ?? '');
  const priorPart =
    shownPrior &&
    partOf(
      'prior',
      shownPrior,
      isPriorGray ? markup`<i class="report_result_gray">${priorText}</i>` : markup`${priorText}`,
    );
  const between = place === 'above' ? markup`<br>` : arrow;
  const code = prior?.event_cd || last?.event_cd;
  const attributes = code && markup` class="${item}" data-event-cd="${code}"`;
  return markup`<div${attributes}><span class="ui-unseen">${label} </span>${priorPart}${priorPart && between}${lastPart}</div>`;
}
