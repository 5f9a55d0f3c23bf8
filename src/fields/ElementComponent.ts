import { EditableComponent, type EditableData } from '../chart/EditableComponent';
import {
  blankElement,
  type InputElement,
  type InputElementUpdate,
  loadElements,
  storeElements,
} from './dataElements';

export type ElementData<Value> = EditableData<Value, InputElement>;

/** A field of the chart that shows one data element. */
export abstract class ElementComponent<
  D extends ElementData<Value>,
  Value,
  Own extends object = object,
> extends EditableComponent<D, Value, InputElement, Own> {
  /** When the current stay began, as the last load told. */
  protected _registered = '';

  /** Loads the element. An answer without it is a failure, unless it `mayLack`. */
  protected async _ask(
    method: string,
    { mayLack = false, ...options }: { mayLack?: boolean; holding: 'value' | 'values'; action?: string },
  ): Promise<InputElement | undefined> {
    const { element_type_id = 0 } = this._data.comp_def.daxel_options;
    const reply = await loadElements(this._asker, method, this._data, [element_type_id], options);
    if (!reply) return undefined;
    this._registered = reply.encntr_reg_dt_tm;
    const [element] = reply.elements;
    if (element || mayLack) return element ?? blankElement;
    const context = { component: this.className, method, resource: '/pt_data/input/get' };
    this.parent.reportFailure('The answer lacks the element', { ...context, action: options.action });
    return undefined;
  }

  /** Sends the element with these values. What a first save has nothing to repeat of comes from the layout. */
  protected _sendValues(values: InputElementUpdate['values'], action?: string): Promise<boolean> {
    const {
      element_type = '',
      element_type_id,
      storage_level,
      element_meaning,
    } = this._data.comp_def.daxel_options;
    const element = this._data.data_element;
    const update = {
      object_index: 1,
      element_type_id: Number(element_type_id),
      element_type: element?.element_type || element_type,
      storage_level: element?.storage_level || storage_level || '',
      data_meaning: element?.data_meaning || element_meaning || '',
      data_patient_id: element?.data_patient_id ?? 0,
      values,
    };
    return storeElements(this, this._data, [update], { action });
  }
}
