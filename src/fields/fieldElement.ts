import type { Asker } from '../app/requests/ask';
import type { EditableData } from '../chart/EditableComponent';
import type { PageComponentPlace } from '../chart/PageComponent';
import {
  blankElement,
  type InputElement,
  type InputElementUpdate,
  loadElements,
  storeElements,
} from './dataElements';

/** The one data element that a field of the chart shows. */
export interface FieldElement extends InputElement {
  /** When the current stay began. */
  encntr_reg_dt_tm: string;
}

export type FieldData<Value> = EditableData<Value, FieldElement>;

interface LoadOptions {
  /** The member that has the content. */
  holding: 'value' | 'values';
  /** One that was never written may be missing in the answer. Any other answer without it is a failure. */
  mayLack?: boolean;
  action?: string;
}

export async function loadField(
  asker: Asker,
  method: string,
  place: PageComponentPlace,
  { mayLack = false, ...options }: LoadOptions,
): Promise<FieldElement | undefined> {
  const { element_type_id = 0 } = place.comp_def.daxel_options;
  const reply = await loadElements(asker, method, place, [element_type_id], options);
  if (!reply) return undefined;
  const { encntr_reg_dt_tm, elements } = reply;
  const element = elements[0] ?? (mayLack ? blankElement : undefined);
  if (element) return { ...element, encntr_reg_dt_tm };
  const context = { component: asker.className, method, resource: '/pt_data/input/get' };
  asker.parent.reportFailure('The answer lacks the element', { ...context, action: options.action });
  return undefined;
}

/** Sends the element with these values. What a first save has nothing to repeat of comes from the layout. */
export function storeField(
  field: Asker & { readonly _data: FieldData<unknown> },
  values: InputElementUpdate['values'],
): Promise<boolean> {
  const { comp_def, data_element: element } = field._data;
  const { element_type = '', element_type_id, storage_level, element_meaning } = comp_def.daxel_options;
  const update = {
    object_index: 1,
    element_type_id: Number(element_type_id),
    element_type: element?.element_type || element_type,
    storage_level: element?.storage_level || storage_level || '',
    data_meaning: element?.data_meaning || element_meaning || '',
    data_patient_id: element?.data_patient_id ?? 0,
    values,
  };
  return storeElements(field, field._data, [update]);
}
