import type { DAXELMobile } from '../app/DAXELMobile';
import { textOf } from '../app/requests/reading';
import type { ComponentDefaults } from '../framework';
import type { Attributes } from './attributes';
import template from './DMGenericTextQV.html?raw';
import { foreignMarkup } from './foreignMarkup';
import { QuickViewWidget, type QuickViewWidgetData } from './QuickViewWidget';
import { ageClasses, formatText, isSwitchedOn } from './textFormat';
import { chooseText } from './textSelection';

const defaults: ComponentDefaults<DMGenericTextQV> = {
  templates: { k7r_tpl_dm_handoff_generic_text: template },
};

/** The record itself has written it: when something was, or an order. */
function isComposed({ data_value, data_format, format_order }: Attributes): boolean {
  return /date/.test(textOf(data_value)) || /^date$/i.test(textOf(data_format)) || isSwitchedOn(format_order);
}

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
      tplHtml: foreignMarkup(
        isComposed(attributes)
          ? this._localDates(formatText(text, attributes))
          : formatText(this._localDates(text, { isCharted: true }), attributes),
      ),
    };
  }
}
