import type { DAXELMobile } from '../app/DAXELMobile';
import type { ComponentDefaults, ComponentOptions } from '../framework';
import { _convertCharToAscii } from '../records/storedText';
import type { Markup } from '../ui';
import template from './DMHandoffInputText.html?raw';
import { singleValue } from './dataElements';
import { storeField } from './fieldElement';
import '../chart/component.css';
import { blockEnter } from '../chart/blockEnter';
import type { PageComponentPlace } from '../chart/PageComponent';
import { dateOrText, toField } from './eventDates';
import { pickDate } from './pickDate';
import { type TextData, TextElement } from './TextElement';

const defaults: ComponentDefaults<DMHandoffInputText> = {
  templates: { k7r_tpl_dm_handoff_input_text: template },
  uiBindings: { data_element: ['.k7r-dm-component-note'] },
  data: { pending_change: '', max_length: 250 },
};

/** One short text, or a date. */
export class DMHandoffInputText extends TextElement<TextData> {
  constructor(
    parent: DAXELMobile,
    data: PageComponentPlace,
    options?: ComponentOptions<{ element_options: string }>,
  ) {
    super('DMHandoffInputText', defaults, parent, data, options);
    this.init();
  }

  private get _isDate(): boolean {
    const { element_options } = this._data.comp_def.daxel_options;
    return (element_options ?? '').includes('format=date');
  }

  protected override _render(parts?: readonly string[]): HTMLElement {
    const element = this.renderTemplate('k7r_tpl_dm_handoff_input_text', this._buildDataOptionsTpl());
    if (!parts) this._setupEvents(element);
    return element;
  }

  _buildDataOptionsTpl() {
    const { comp_def, pending_change } = this._data;
    return {
      title: comp_def.header_title,
      date: this._isDate && {
        shown: dateOrText(this.parent, pending_change),
        field: toField(pending_change),
      },
      text: pending_change,
      ...this._noteOptions(),
    };
  }

  _setupEvents(element: HTMLElement): void {
    this.parent._jqmEnhance(element);
    this._markPriorVisit(element);
    const area = element.querySelector('textarea');
    if (area) {
      blockEnter(area);
      this._followTyping(area);
    }
    pickDate(this.parent, element, {
      otherwise: () => this._data.pending_change, // an emptied field is no date: the former one comes back
      onPicked: date => {
        this._setText(date);
      },
    });
  }

  protected override _send(value: string): Promise<boolean> {
    return storeField(this, [singleValue(_convertCharToAscii(value))]);
  }

  protected override _shown(value: unknown, member: string): string | Markup {
    return this._isDate ? dateOrText(this.parent, String(value)) : super._shown(value, member);
  }

  protected override _sent(): void {
    super._sent();
    void this._fetchValue();
  }
}
