import type { DAXELMobile } from '../app/DAXELMobile';
import type { ComponentDefaults, ComponentOptions } from '../framework';
import { _convertCharToAscii, piecesOf } from '../records/storedText';
import template from './DMHandoffInputTextBox.html?raw';
import { type InputValueUpdate, singleValue } from './dataElements';
import { storeField } from './fieldElement';
import '../chart/component.css';
import type { PageComponentPlace } from '../chart/PageComponent';
import type { Markup } from '../ui';
import { RichText } from './RichText';
import { formattedLines } from './richLines';
import { type TextData, TextElement } from './TextElement';

interface TextBoxData extends TextData {
  rich_text_enabled: boolean;
}

const defaults: ComponentDefaults<DMHandoffInputTextBox> = {
  templates: { k7r_tpl_dm_handoff_input_textbox: template },
  uiBindings: { data_element: ['.k7r-dm-component-note'] },
  data: { pending_change: '', max_length: 20_000 },
};

/** A long text, formatted where the site wants that. */
export class DMHandoffInputTextBox extends TextElement<TextBoxData> {
  private _editor: RichText | undefined;

  constructor(parent: DAXELMobile, data: PageComponentPlace, options?: ComponentOptions) {
    const rich_text_enabled = !!data.comp_def.daxel_options.element_options?.includes('format=rich');
    super('DMHandoffInputTextBox', defaults, parent, Object.assign(data, { rich_text_enabled }), options);
    this.init();
  }

  protected override _render(parts?: readonly string[]): HTMLElement {
    const element = this.renderTemplate('k7r_tpl_dm_handoff_input_textbox', this._buildDataOptionsTpl());
    if (!parts) this._setupEvents(element);
    return element;
  }

  _buildDataOptionsTpl() {
    const { comp_def, pending_change, rich_text_enabled } = this._data;
    const title = comp_def.header_title;
    return { title, is_rich: rich_text_enabled, text: pending_change, ...this._noteOptions() };
  }

  _setupEvents(element: HTMLElement): void {
    this.parent._jqmEnhance(element);
    const area = element.querySelector('textarea');
    if (area) this._followTyping(area);
    const place = element.querySelector('rich-text');
    if (place) place.replaceWith(this._applyRichTextEditor());
    this._markPriorVisit(element);
  }

  /** One editor for the component's life: it keeps its cursor and what can be undone. */
  _applyRichTextEditor(): HTMLElement {
    const { comp_def, pending_change, is_read_only } = this._data;
    this._editor ??= new RichText({
      label: comp_def.header_title,
      value: pending_change,
      isReadOnly: is_read_only,
      onChange: text => this._onChange(text),
    });
    if (this._editor.value !== pending_change) this._editor.value = pending_change;
    return this._editor.element;
  }

  /** Formatted text can't be cut. */
  _onChange(text: string): boolean {
    const lengthOf = (it: string) => _convertCharToAscii(it).length;
    if (lengthOf(text) <= Math.max(this._data.max_length, lengthOf(this._stored))) {
      this._setText(text);
      return true;
    }
    this.parent.showNotification('This text is full. What you added last was not kept.', { type: 'error' });
    return false;
  }

  protected override _send(value: string): Promise<boolean> {
    return storeField(this, inBlocks(value));
  }

  protected override _shown(value: unknown, member: string): string | Markup {
    return this._data.rich_text_enabled ? formattedLines(String(value)) : super._shown(value, member);
  }

  protected override _destroy(): void {
    this._editor?.destroy();
  }
}

/** The server takes a long text in numbered pieces. An empty one is a piece too. */
export function inBlocks(text: string): InputValueUpdate[] {
  const pieces = text ? piecesOf(text, 500) : [''];
  return pieces.map((piece, sequence) => ({ ...singleValue(_convertCharToAscii(piece)), sequence }));
}
