import { part } from '../app/part';
import { blockEnter } from '../chart/blockEnter';
import { EditableComponent, type EditableData, editableFlags } from '../chart/EditableComponent';
import { chartOf } from '../chart/PageComponent';
import { textIn } from '../chart/textIn';
import { copyOf } from '../framework';
import { type InputElement, type InputElementUpdate, loadElements, storeElements } from './dataElements';

export interface ElementData<Value> extends EditableData<Value> {
  /** As it was loaded, or stored since. Absent until then. */
  data_element: InputElement | undefined;
}

let fields = 0;
/** The last save of each element. */
const turns = new Map<string, Promise<void>>();

export const elementFlags = { ...editableFlags, data_element: undefined };

/** A field of the chart that shows one data element. */
export abstract class ElementComponent<
  D extends ElementData<Value>,
  Value,
  Own extends object = object,
> extends EditableComponent<D, Value, Own> {
  /** When the current stay began, as the last load told. */
  protected _registered = '';

  constructor(...args: ConstructorParameters<typeof EditableComponent<D, Value, Own>>) {
    super(...args);
    this.parent.mediator.add(
      `${this.className} ${++fields}`,
      {
        onElementKnown: ({ key, data_element, value, from }) => {
          if (key !== this._key || from === this) return;
          this.data.data_element = data_element;
          this._take(copyOf(value as Value));
        },
      },
      this,
    );
  }

  /** Loads the element, and reads its value. An answer without the element is a failure, unless it `mayLack`. */
  protected async _ask(
    method: string,
    { mayLack = false, ...options }: { mayLack?: boolean; holding: 'value' | 'values'; action?: string },
    read: (element: InputElement | undefined) => Value,
  ): Promise<Value | undefined> {
    const { element_type_id = 0 } = this._data.comp_def.daxel_options;
    const reply = await loadElements(this._asker, method, this._data, [element_type_id], options);
    const element = reply?.elements[0];
    if (reply) this._registered = reply.encntr_reg_dt_tm;
    if (reply && !element && !mayLack) {
      const context = { component: this.className, method, resource: '/pt_data/input/get' };
      this.parent.reportFailure('The answer lacks the element', { ...context, action: options.action });
    }
    if (element) this.data.data_element = element;
    return element || (reply && mayLack) ? read(element) : undefined;
  }

  /** Fields of one element save in turn: each sees what the one before has stored. */
  protected override _save(): Promise<void> {
    const saved = Promise.resolve(turns.get(this._key)).then(() => super._save());
    turns.set(
      this._key,
      saved.catch(() => {}),
    );
    return saved;
  }

  protected override _known(value: Value): void {
    const { data_element } = this._data;
    this.parent.mediator.broadcast('ElementKnown', [{ key: this._key, data_element, value, from: this }]);
  }

  private get _key(): string {
    const { person_id, service_cd, team_id } = chartOf(this._data);
    return [person_id, service_cd, team_id, this._data.comp_def.daxel_options.element_type_id].join();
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

  /** Hands over what is typed in a list's entry line, and adds it when its button is tapped. */
  protected _followEntry(line: Element, maxLength: number, onTyped: (text: string) => void): void {
    const area = part(line, 'textarea', HTMLTextAreaElement);
    const button = part(line, 'button', HTMLButtonElement);
    blockEnter(area);
    area.addEventListener('input', () => {
      if (!area.value.trim()) area.value = '';
      const text = textIn(area, maxLength);
      onTyped(text);
      button.disabled = !text;
      this._compared();
    });
    button.addEventListener('click', () => this._addAndGoOn());
  }
}
