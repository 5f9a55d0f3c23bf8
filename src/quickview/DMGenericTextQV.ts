import type { DAXELMobile } from '../app/DAXELMobile';
import { textOf } from '../app/requests/reading';
import type { ComponentDefaults } from '../framework';
import { readWrittenDate } from '../records/dates';
import type { Attributes } from './attributes';
import template from './DMGenericTextQV.html?raw';
import { foreignMarkup } from './foreignMarkup';
import { forReport } from './forReport';
import { QuickViewWidget, type QuickViewWidgetData } from './QuickViewWidget';
import { ageClasses, formatText, isSwitchedOn } from './textFormat';
import { arrow, chooseText } from './textSelection';

const defaults: ComponentDefaults<DMGenericTextQV> = {
  templates: { k7r_tpl_dm_handoff_generic_text: template },
};

/** Each is read alone: beside other words "07/05" might be a score or a dose. */
const dates = /\d+([/-])\d+(?:\1\d+)?(?: \d\d?:\d\d)?/g;

/** One value in the line of the report: a result, a sum of some, or all of them. */
export class DMGenericTextQV extends QuickViewWidget {
  constructor(parent: DAXELMobile, data: QuickViewWidgetData) {
    super('DMGenericTextQV', defaults, parent, data, [data.field]);
    this.init();
  }

  protected override _draw(now: Date): HTMLElement {
    return this.renderTemplate('k7r_tpl_dm_handoff_generic_text', this._buildDataOptionsTpl(now));
  }

  _buildDataOptionsTpl(now: Date) {
    const { data_element, field, ...attributes } = this._data;
    const { text, date, event_codes } = chooseText(data_element.get(field), attributes, now);
    return {
      tplResult: event_codes !== undefined,
      tplEventCd: event_codes?.[0],
      tplClasses: ageClasses(date, attributes, now).join(' '),
      tplHtml: foreignMarkup(this._format(forReport(text), attributes)),
    };
  }

  /** With the record's own dates in the order of the site, unless the report's pattern gives them another. */
  private _format(text: string, attributes: Attributes): string {
    const { relation, data_value, data_format, display_format, format_order } = attributes;
    const isDate = /^date$/i.test(textOf(data_format)) && readWrittenDate(text) !== null;
    const pattern = textOf(display_format);
    if (isDate && pattern && !/M.*D/.test(pattern)) return formatText(text, attributes);
    if (isDate || (/date/.test(textOf(data_value)) && relation !== 'all'))
      return formatText(text, attributes, shown => shown.replace(dates, date => this._localDates(date)));
    if (isSwitchedOn(format_order)) return formatText(text, attributes, shown => this._localDates(shown));
    const values = text.split(arrow).map(value => this._localDates(value, { isCharted: true }));
    return formatText(values.join(arrow), attributes);
  }
}
