import dayjs from 'dayjs';
import { EditableComponent } from '../chart/EditableComponent';
import { isSame } from '../chart/joinVersions';
import { onNewDay } from '../chart/onNewDay';
import { textIn } from '../chart/textIn';
import { _convertAsciiToChar } from '../records/storedText';
import { type FieldData, type FieldElement, loadField } from './fieldElement';
import { isFromPriorVisit, writtenAt } from './visits';

export interface TextData extends FieldData<string> {
  /** In stored units. */
  max_length: number;
}

/** A field of the chart that holds one text, and says when it was written. Texts are kept as people read them. */
export abstract class TextElement<D extends TextData> extends EditableComponent<D, string, FieldElement> {
  protected override _init(): void {
    onNewDay(this, () => this.redraw('.k7r-dm-component-note'));
  }

  /** Whether the text was written during an earlier stay. */
  checkPreviousEncounter(): boolean {
    const { data_element, encntr_id } = this._data;
    return (
      !!data_element && isFromPriorVisit(this.parent, data_element, data_element.encntr_reg_dt_tm, encntr_id)
    );
  }

  protected override _load(): Promise<FieldElement | undefined> {
    return loadField(this._asker, '_fetchInputData', this._data, {
      holding: 'value',
      action: 'retrieve input data',
    });
  }

  protected override _read({ value }: FieldElement): string {
    return _convertAsciiToChar(value);
  }

  protected _followTyping(area: HTMLTextAreaElement): void {
    area.addEventListener('input', () => {
      this._setText(textIn(area, this._data.max_length));
    });
  }

  protected _setText(text: string): void {
    this.data.pending_change = text;
    this._isRenewed = this._data.unsaved_changes && isSame(text, this._stored); // it holds today, too
    this._edited();
  }

  protected _noteOptions() {
    const written = this._data.data_element?.updt_dt_tm;
    if (!written) return { note: null };
    const { day, time } = writtenAt(this.parent, written);
    const is_prior = this.checkPreviousEncounter();
    return { is_prior, note: is_prior ? `( prior visit at ${time} )` : `Updated: ${day}${time}` };
  }

  protected override _tellUnsaved(): void {
    const context = { component: this.className, method: 'save', action: 'save input data' };
    this.parent.reportFailure('The text is not stored', context);
  }

  /** The text now belongs to this stay. */
  protected override _sent(): void {
    const { data_element, encntr_id } = this._data;
    const updt_dt_tm = dayjs().startOf('day').format('MM/DD/YYYY HH:mm:ss');
    if (data_element) this.data.data_element = { ...data_element, updt_dt_tm, encntr_id };
    this._markPriorVisit(this.jqDom);
  }

  protected _markPriorVisit(element: HTMLElement): void {
    const isPrior = this.checkPreviousEncounter();
    element.querySelector('.ui-input')?.classList.toggle('k7r-dm-input-with-previous-encntr', isPrior);
  }
}
