import { _convertAsciiToChar, _convertCharToAscii, cutToStored } from '../patients/storedText';
import { ElementComponent, type ElementData } from './ElementComponent';
import { isFromPriorVisit, writtenAt } from './visits';

export interface TextData extends ElementData<string> {
  /** In stored units. */
  max_length: number;
}

/** A field of the chart that holds one text, and says when it was written. Texts are kept as people read them. */
export abstract class TextElement<D extends TextData> extends ElementComponent<D, string> {
  /** Whether the text was written during an earlier stay. */
  checkPreviousEncounter(): boolean {
    const { data_element, encntr_id } = this._data;
    return !!data_element && isFromPriorVisit(this.parent, data_element, this._registered, encntr_id);
  }

  protected async _loadText(method: string): Promise<void> {
    const element = await this._load(method, { holding: 'value', action: 'retrieve input data' });
    if (!element) return;
    const isTyping = this._data.unsaved_changes;
    this.data.data_element = { ...element, value: _convertAsciiToChar(element.value) };
    if (!isTyping) this.data.pending_change = this._stored();
  }

  /** What the user has typed, cut to what can be stored. A text that another client has stored longer may stay as long. */
  protected _takeText(text: string): string {
    const kept = this._limit(text);
    this.data.pending_change = kept;
    this._edited();
    return kept;
  }

  protected _limit(text: string): string {
    return cutToStored(text, Math.max(this._data.max_length, _convertCharToAscii(this._stored()).length));
  }

  protected _noteOptions() {
    const written = this._data.data_element?.updt_dt_tm;
    if (!written) return { note: null };
    const { day, time } = writtenAt(this.parent, written);
    const is_prior = this.checkPreviousEncounter();
    return { is_prior, note: is_prior ? `( prior visit at ${time} )` : `Updated: ${day}${time}` };
  }

  /** The text now belongs to this stay. */
  protected _takeTextAsStored(value: string, updt_dt_tm: string): void {
    const { data_element, encntr_id } = this._data;
    if (data_element) this.data.data_element = { ...data_element, value, updt_dt_tm, encntr_id };
  }

  protected override _stored(): string {
    return this._data.data_element?.value ?? '';
  }

  protected override _restore(): void {
    this.data.pending_change = this._stored();
  }
}
