import dayjs from 'dayjs';
import type { DAXELMobile } from '../app/DAXELMobile';
import { tryAsk } from '../app/requests/ask';
import { isUnset, listOf, numberOf, recordReader, textOf } from '../app/requests/reading';
import { EditableComponent, type EditableData } from '../chart/EditableComponent';
import { chartOf, type PageComponentPlace } from '../chart/PageComponent';
import { onDayPicked } from '../fields/pickDate';
import { type ComponentDefaults, type ComponentOptions, opaque } from '../framework';
import type { Markup } from '../ui';
import template from './DMHandoffDischargePlan.html?raw';
import { clearanceOf, DMHandoffDischargePlanItem, opensAtFirst } from './DMHandoffDischargePlanItem';
import { type DischargePlanEdit, halfOfDay, plannedDate, textBlocks } from './dischargePlan';
import type { DischargePlanReply, DischargeServiceRecord } from './resources';
import '../chart/component.css';
import './DMHandoffDischargePlan.css';

interface DischargePlanData extends EditableData<DischargePlanEdit, DischargePlanReply> {
  /** In the patient list's dialog. */
  is_dialog: boolean;
}

const readPlan = recordReader<DischargePlanReply>({
  disch_date_type: textOf,
  disch_date_date: textOf,
  disch_date_time: textOf,
  disch_date_edit_ind: value => (isUnset(value) ? 1 : numberOf(value)),
  element_type_id: numberOf,
  service: listOf(
    recordReader<DischargeServiceRecord>({
      service_cd: numberOf,
      service_name: textOf,
      data_patient_id: numberOf,
      status_ind: value => (textOf(value) ? numberOf(value) : -1), // none: not cleared, and no colour
      barriers: listOf(recordReader({ barrier: textOf })),
      value: textOf,
      updt_prsnl: textOf,
      updt_dt_tm: textOf,
      my_service_ind: numberOf,
      edit_ind: numberOf,
    }),
  ),
});

const times = { '': '', AM: '10:00', PM: '14:00' };

const defaults: ComponentDefaults<DMHandoffDischargePlan> = {
  templates: { k7r_tpl_dm_handoff_discharge_plan: template },
  uiBindings: { data_element: true },
  data: {
    is_dialog: false,
    pending_change: { disch_date_date: '', disch_date_time: '', services: {} },
  },
};

/** When the patient is to leave, and what each service says to it. */
export class DMHandoffDischargePlan extends EditableComponent<
  DischargePlanData,
  DischargePlanEdit,
  DischargePlanReply
> {
  constructor(
    parent: DAXELMobile,
    data: PageComponentPlace & { is_dialog?: boolean },
    options?: ComponentOptions,
  ) {
    super('DMHandoffDischargePlan', defaults, parent, data, options);
    this.init();
  }

  protected override _render(): HTMLElement {
    const element = this.renderTemplate('k7r_tpl_dm_handoff_discharge_plan', this._buildDataOptionsTpl());
    this.fillSlot<DMHandoffDischargePlanItem>(element, 'list-discharge-items', former =>
      (this._data.data_element?.service ?? []).flatMap(service => this._item(service, former)),
    );
    this._setupEvents(element);
    return element;
  }

  _buildDataOptionsTpl() {
    const { comp_def, is_dialog, data_element, pending_change } = this._data;
    const half = halfOfDay(pending_change.disch_date_time);
    return {
      is_dialog,
      title: comp_def.header_title,
      is_locked: data_element?.disch_date_edit_ind === 0,
      times: [
        { value: '', label: '- Not Set -', selected: half === '' },
        { value: 'AM', label: 'AM', selected: half === 'AM' },
        { value: 'PM', label: 'PM', selected: half === 'PM' },
      ],
    };
  }

  _setupEvents(element: HTMLElement): void {
    const place = element.querySelector('.k7r-dm-discharge-date');
    const text = place?.querySelector('.ui-date > span');
    const field = place?.querySelector('input');
    const time = element.querySelector('select');
    if (!text || !field || !time) return;
    // The field stays the same element: the phone's picker closes with it.
    const show = () => {
      const { disch_date_date } = this._data.pending_change;
      const date = plannedDate(disch_date_date);
      const day = date ? dayjs(date).format('YYYY-MM-DD') : '';
      if (field.value !== day) field.value = day;
      text.textContent = date && this._dateText(date, disch_date_date);
    };
    const pick = (date: string) => {
      this._data.pending_change.disch_date_date = date;
      this._edited();
      show();
    };
    show();
    // Emptied in the phone's picker, it means today.
    onDayPicked(field, day => pick(dayjs(day || undefined).format('MM/DD/YYYY')));
    place?.querySelector('button')?.addEventListener('click', () => pick(''));
    time.addEventListener('change', () => {
      this._data.pending_change.disch_date_time = times[time.value as keyof typeof times] ?? '';
      this._edited();
    });
  }

  /** As the site writes dates; a short year stays short. */
  private _dateText(date: Date, stored: string): string {
    const isShort = stored.replaceAll('\\', '').length === 8;
    const text = dayjs(date).format(isShort ? 'MM/DD/YY' : 'MM/DD/YYYY');
    return this.parent.daxelMobileUtilities._parseAndFormatDateContent(text);
  }

  protected override async _load(): Promise<DischargePlanReply | undefined> {
    const element_type_id = this.parent.config.const_disch_plan_element_type_id;
    const request = { ...chartOf(this._data), element_type_id };
    const reply = await tryAsk(this._asker, '_fetchInputData', '/pt_data/disch_plan/get', request);
    return reply && opaque(readPlan(reply));
  }

  protected override _read(plan: DischargePlanReply): DischargePlanEdit {
    const { disch_date_date, disch_date_time, service } = plan;
    const services = service.map(
      ({ service_cd, service_name: name, status_ind }) => [service_cd, { name, status_ind }] as const,
    );
    return { disch_date_date, disch_date_time, services: Object.fromEntries(services) };
  }

  /** The server may write the same day in another way, such as with a short year: nobody has changed it. */
  protected override _recognise(plan: DischargePlanEdit, sent: DischargePlanEdit): DischargePlanEdit {
    const dayOf = ({ disch_date_date: text }: DischargePlanEdit) => plannedDate(text)?.getTime() ?? text;
    const known = [sent, this._stored, this._data.pending_change].find(it => dayOf(it) === dayOf(plan));
    return { ...plan, disch_date_date: (known ?? plan).disch_date_date };
  }

  protected override async _send(edit: DischargePlanEdit): Promise<boolean> {
    const { person_id, encntr_id } = this._data;
    const request = { person_id, encntr_id, ...this._getParametersUpdate(edit) };
    const options = { isWrite: true };
    return (await tryAsk(this, 'save', '/pt_data/disch_plan/update', request, options)) !== undefined;
  }

  /** The patient list shows the planned day, too. Its own dialog tells it by itself. */
  protected override _sent(): void {
    if (!this._data.is_dialog) this.parent.mediator.broadcast('RequestToReloadPatients');
  }

  /** The date, the time, and the services whose status has changed. */
  _getParametersUpdate(edit: DischargePlanEdit) {
    const plan = this._data.data_element;
    const date = plannedDate(edit.disch_date_date);
    const service = (plan?.service ?? []).flatMap(it => {
      const { service_cd, data_patient_id, barriers, value } = it;
      const status = edit.services[service_cd]?.status_ind;
      if (status === undefined || status === this._stored.services[service_cd]?.status_ind) return [];
      return [{ service_cd, data_patient_id, value: String(status), barriers, values: textBlocks(value) }];
    });
    return {
      element_type_id: plan?.element_type_id ?? 0,
      // A date that can't be read goes back as it came.
      disch_date_date: date ? dayjs(date).format('MM/DD/YYYY') : edit.disch_date_date,
      disch_date_time: edit.disch_date_time,
      disch_date_type: 'PLANNED',
      service,
    };
  }

  protected override _shown(value: unknown, member: string): string | Markup {
    const text = String(value);
    const date = member === 'disch_date_date' && plannedDate(text);
    if (date) return this._dateText(date, text);
    if (member === 'disch_date_time') return halfOfDay(text) || text;
    return member === 'status_ind' ? clearanceOf(Number(value)) : super._shown(value, member);
  }

  private _item(
    service: DischargeServiceRecord,
    former: DMHandoffDischargePlanItem[],
  ): DMHandoffDischargePlanItem[] {
    const pending_change = this.data.pending_change.services[service.service_cd];
    if (!pending_change) return [];
    const { element_options } = this._data.comp_def.daxel_options;
    const isSet = (name: string) => this.parent._getOption(element_options, name, false);
    const { disch_date_date } = this._stored;
    const data = { data_element: opaque(service), pending_change, disch_date_date };
    const item = this._rowOf(former, data, () => {
      const is_open = opensAtFirst(service, {
        default_open_other_services_with_data: isSet('default_open_other_services_with_data'),
        default_open_other_services_if_editable: isSet('default_open_other_services_if_editable'),
        default_open_other_services_always: isSet('default_open_other_services_always'),
      });
      return new DMHandoffDischargePlanItem(this.parent, { ...data, is_open }, this._rowOptions);
    });
    item.data.disch_date_date = disch_date_date;
    return [item];
  }
}
