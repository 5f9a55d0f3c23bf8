import dayjs from 'dayjs';
import type { DAXELMobile } from '../app/DAXELMobile';
import { inertWhile } from '../app/pages/inertWhile';
import { part } from '../app/pages/part';
import { ask, tryAsk } from '../app/requests/ask';
import { insist } from '../app/requests/insist';
import { Entry } from '../app/requests/journal';
import { Latest } from '../app/requests/Latest';
import { numberOf, textOf } from '../app/requests/reading';
import { store } from '../app/requests/store';
import type { EncounterInfo, PatientKey } from '../app/session/sessionResources';
import { blockEnter } from '../chart/blockEnter';
import { isSame } from '../chart/joinVersions';
import { tellDropped } from '../chart/tellDropped';
import { type CoverageTeam, readCoverage } from '../contacts/coverage';
import { onDayPicked } from '../fields/pickDate';
import { ComponentBase, type ComponentDefaults, loadingPageOf, type Resolve } from '../framework';
import type { TaskChoicesRequest, TaskUpdate } from '../patientlist/resources';
import { screenClass } from '../start';
import { closeToast, markup, onActions, pages, SelectList, type SelectOption } from '../ui';
import './DMAddTask.css';
import { readDate } from '../records/dates';
import { readDueOptions, readTasks, type TaskDueOption, type TaskRecord } from '../records/records';
import { _convertCharToAscii, cutToStored } from '../records/storedText';
import { taskLimit } from '../records/taskFor';
import { dueDateForm, optionDueDate, optionLabel, taskTime, writtenDueDate } from '../records/tasks';
import template from './DMAddTask.html?raw';

/** What the page starts with; the user can change all of it. */
export interface NewTask {
  person_id?: number | null;
  encntr_id?: number | null;
  task_desc?: string;
  /** A due time that was spoken: "YYYY-MM-DD" and "HH:mm". It is chosen if the site offers it. */
  task_due_date?: string;
  task_due_time?: string;
}

export interface AddTaskOptions {
  task_desc?: string;
  /** "MM-DD-YYYY", or with "HH:mm:ss" */
  task_date?: string;
  /** The id of the team whose service shall be chosen. */
  task_team?: number | string;
  task_day_night?: number | string;
  /** The user has asked for this task before its page opened: who goes back reads that there is none. */
  isWanted?: boolean;
  /** Whether a chart that shows the task list reads it again. */
  reloadTasksHandoffPage?: boolean;
}

interface Patient {
  /** Whose encounter it is, as the server has answered; null until then. */
  person_id: number | null;
  /** Empty: nobody has been picked. */
  patient_name: string;
  /** What tells them from a namesake. */
  patient_details: string;
}

interface AddTaskData extends Patient {
  encntr_id: number | null;
  task_desc: string;
  task_due_date: string;
  task_due_time: string;
  /** "MM-DD-YYYY HH:mm:ss", or empty */
  due_date: string;
  /** A date that the list of choices doesn't have. */
  custom_option_date: string;
  /** 0 not set, 1 night, 2 day */
  day_night_ind: number;
  all_required_done: boolean;
  is_saving: boolean;
  /** By how many characters the description is too long. */
  surplus: number;
}

const nobody: Patient = { person_id: null, patient_name: '', patient_details: '' };

const defaults: ComponentDefaults<DMAddTask> = {
  templates: { k7r_tpl_dm_add_task: template },
  initList: [{ method: '_runAllFetches', preventRender: true }],
  uiBindings: {
    person_id: ['.k7r-jq-dm-convo-regarding-container'],
    patient_name: ['.k7r-jq-dm-convo-regarding-container'],
    patient_details: ['.k7r-jq-dm-convo-regarding-container'],
    surplus: ['.k7r-dm-task-surplus'],
    custom_option_date: ['.k7r-dm-task-date-text'],
    day_night_ind: ['.k7r-jq-dm-tasklist-col-day-night-button'],
    all_required_done: ['.k7r-jq-dm-page-footer'],
    is_saving: ['.k7r-jq-dm-page-footer'],
  },
  data: {
    encntr_id: null,
    ...nobody,
    task_desc: '',
    task_due_date: '',
    task_due_time: '',
    due_date: '',
    custom_option_date: '',
    day_night_ind: 0,
    all_required_done: false,
    is_saving: false,
    surplus: 0,
  },
};

const otherDate = 'OTHER';

/** The page that adds a task for a patient, to the task list of one of the services that care for them. */
export class DMAddTask extends ComponentBase<AddTaskData, AddTaskOptions> {
  readonly draft = new Entry('Task');
  private readonly _service = new SelectList<number>({
    label: 'Service:',
    placeholder: 'Choose one...',
    onChange: () => this._serviceChosen(),
  });
  private readonly _dueDate = new SelectList({
    label: 'Due date:',
    onTap: () => {
      this._offerDueDates(); // some may have passed since
      this._dueDate.open();
    },
    onChange: ([value = '']) => this._dueDateChosen(value),
  });
  private readonly _patients = new Latest();
  private readonly _taskLists = new Latest();
  /** One team of each service that cares for the patient. */
  private _services: CoverageTeam[] = [];
  private _dueOptions: TaskDueOption[] = [];
  /** Which task list the service has for the patient; unknown until the server has told. */
  private _dataPatientId: number | undefined;
  /** What the user has typed is lost with the page. */
  private _isToLose = false;

  constructor(parent: DAXELMobile, data?: NewTask | null, options?: AddTaskOptions | null) {
    super('DMAddTask', defaults, parent, data, options);
    const { task_desc, task_date = '', task_day_night, isWanted = false } = this.options;
    this._isToLose = isWanted;
    if (isWanted) this.draft.begin(this._data.encntr_id ?? 0);
    if (task_desc) this._data.task_desc = task_desc;
    if (readDate(task_date))
      Object.assign(this._data, { due_date: task_date, custom_option_date: task_date });
    if (task_day_night !== undefined) this._data.day_night_ind = numberOf(task_day_night);
  }

  async _runAllFetches(resolve: Resolve): Promise<void> {
    if (await this._fetchPatient()) resolve();
    else this.parent.closePage(this.jqDom);
  }

  /** It may follow an acknowledgement by itself: a page without a name would look as if that hung. */
  protected override _renderLoading(): HTMLElement {
    return loadingPageOf('Create a New Task');
  }

  protected override _init(): void {
    this._limitTextLength(this._data.task_desc);
    this._offerDueDates();
  }

  protected override _render(parts?: readonly string[]): HTMLElement {
    const { person_id, custom_option_date, day_night_ind } = this._data;
    const page = this.renderTemplate('k7r_tpl_dm_add_task', {
      ...this._data,
      is_on_no_team: person_id !== null && this._services.length === 0,
      can_save: this._data.all_required_done && !this._data.is_saving,
      other_date: {
        is_chosen: custom_option_date !== '',
        text: this._siteDate((custom_option_date || dayjs().format(dueDateForm)).slice(0, 10)),
      },
      time: taskTime(day_night_ind),
    });
    if (parts) return page;
    page.querySelector('[data-slot="service"]')?.replaceWith(this._service.element);
    page.querySelector('[data-slot="due-date"]')?.replaceWith(this._dueDate.element);
    this._setupEvents(page);
    return page;
  }

  private _setupEvents(page: HTMLElement): void {
    onActions(page, {
      back: () => this.parent.goBack(),
      cancel: () => {
        this._isToLose = false;
        this.parent.goBack();
      },
      pick: () => this._openPicker(),
      remove: () => {
        this._removeRegarding();
        this.flush();
        part(page, '[data-action="pick"]', HTMLButtonElement).focus(); // the button that was tapped is gone
      },
      list: () => this._showInputDate(false),
      turn: () => {
        this.data.day_night_ind = (this._data.day_night_ind + 2) % 3; // here day comes first, in a chart night
      },
      save: () => void this.save(),
    });
    const description = part(page, 'textarea', HTMLTextAreaElement);
    description.addEventListener('input', () => {
      this._data.task_desc = description.value;
      this._isToLose = description.value !== '';
      this._limitTextLength(description.value);
    });
    blockEnter(description);
    const date = part(page, '#k7r-dm-task-date', HTMLInputElement);
    const chosen = readDate(this._data.custom_option_date);
    if (chosen) date.value = dayjs(chosen).format('YYYY-MM-DD'); // preset, today could not be picked: nothing would change
    onDayPicked(date, day => this._otherDatePicked(day));
    // Not before: the phone's date picker closes with its field.
    date.addEventListener('blur', () => this._data.custom_option_date && this._showInputDate(false));
  }

  protected override _afterRender(element: HTMLElement): void {
    this.parent._jqmEnhance(element);
  }

  protected override _destroy(): void {
    const { patient_name, task_desc, is_saving } = this._data;
    if (this.parent.session.ended || is_saving) return;
    this.draft.strike();
    if (this._isToLose) tellDropped(this.parent, patient_name, `the task "${task_desc}"`);
  }

  async save(): Promise<void> {
    const { parent } = this;
    const service = this._chosenService;
    const { person_id, encntr_id, is_saving } = this._data;
    if (!this._validateRequiredFields() || !service || person_id === null || encntr_id === null) return;
    if (is_saving) return;
    this.draft.begin(encntr_id);
    const page = this.jqDom;
    closeToast(); // it may tell of the try before
    this.data.is_saving = true;
    const fields = part(page, 'main', HTMLElement);
    const storing = inertWhile(this._store(service, { person_id, encntr_id }), fields);
    const isStored = await parent.coverWhile(storing, page);
    this.data.is_saving = false;
    if (!isStored) {
      this._tellFailure(page === pages.active);
      return;
    }
    this._isToLose = false;
    const { service_cd, team_id } = service;
    if (this.options.reloadTasksHandoffPage)
      parent.mediator.broadcast('ReloadTasksList', [{ person_id, service_cd, team_id }]);
    parent.showNotification('New task added successfully.', { type: 'success' });
    parent.mediator.broadcast('TaskListUpdate', [person_id]);
    parent.closePage(page);
  }

  // What is stored

  /** Counts what the record would lose of the description. */
  _limitTextLength(text: string): void {
    if (text) this.draft.begin(this._data.encntr_id ?? 0);
    else this.draft.strike();
    this.data.surplus = text.length - cutToStored(text, taskLimit).length;
    this._validateRequiredFields();
  }

  _validateRequiredFields(): boolean {
    const { encntr_id, person_id, task_desc, surplus } = this._data;
    const isKnown = encntr_id !== null && person_id !== null && this._chosenService !== undefined;
    this.data.all_required_done = isKnown && task_desc !== '' && surplus === 0;
    return this.data.all_required_done;
  }

  /** Whether the server has the task now. It goes on when the user leaves the page. */
  private async _store({ service_cd }: CoverageTeam, patient: PatientKey): Promise<boolean> {
    const { parent, className, draft } = this;
    const { due_date, task_desc, day_night_ind, patient_name } = this._data;
    const asker = { parent, className, draft };
    const listRequest = this._taskListRequest();
    // Without the list that the patient has, the server would begin another one.
    const list =
      this._dataPatientId === undefined
        ? await tryAsk(asker, 'save', '/pt_data/task_list/get', listRequest)
        : { data_patient_id: this._dataPatientId };
    if (!list) return false;
    const task = {
      task_id: 0,
      descr: _convertCharToAscii(task_desc),
      due_date: writtenDueDate(due_date),
      sequence: 0,
      complete_ind: 0,
      delete_ind: 0,
      day_night_ind,
    };
    const request = {
      ...patient,
      user_id: parent.userId ?? 0,
      service_cd,
      team_id: 0,
      element_type_id: listRequest.element_type_id,
      storage_level: 'SERVICE',
      data_patient_id: numberOf(list.data_patient_id),
      value: '' as const,
      tasks: [task],
    };
    const { isDone } = await store(asker, 'save', '/pt_data/task_list/update', request, {
      items: [{ id: JSON.stringify([patient.encntr_id, service_cd, task]), name: patient_name }],
      look: async items => {
        const tasks = readTasks(await ask(parent, '/pt_data/task_list/get', listRequest));
        return tasks.some(it => isOpenAs(it, task)) ? items : [];
      },
    });
    return isDone;
  }

  /** Who has left the page meanwhile also reads which task it was. */
  private _tellFailure(isOpen: boolean): void {
    if (this.signal.aborted) void this.draft.tell();
    const { patient_name, task_desc } = this._data;
    this.parent.showNotification(
      markup`
        <p>An error occurred. Your changes may not have been saved.</p>
        ${!isOpen && markup`<p>New task for ${patient_name}: ${task_desc}</p>`}`,
      { type: 'error', timeout: 15_000, untilRead: !isOpen },
    );
  }

  // The patient, and who cares for them

  /**
   * Whether it is known now whose encounter it is, and who cares for them, or the user has given up. No answer: another
   * one counts by now.
   */
  private async _fetchPatient(): Promise<boolean | undefined> {
    const isLatest = this._patients.start();
    const settings = { isLatest, dialog: { error_title: "Unable to load the patient's services." } };
    const { encntr_id } = this._data;
    let patient = nobody;
    if (encntr_id !== null) {
      const resource = '/encounter/info/get';
      const encounter = await insist(this, '_fetchEncounterInfo', resource, { encntr_id }, settings);
      if (!isLatest()) return undefined;
      if (!encounter) return false;
      patient = patientOf(encounter);
    }
    const request = { person_id: patient.person_id, encntr_id, user_id: this.parent.userId ?? 0 };
    const resource = '/team/coverage/get';
    const coverage = await insist(this, '_fetchPatientServices', resource, request, settings);
    if (!isLatest()) return undefined;
    if (!coverage) return false;
    Object.assign(this.data, patient);
    this._offerServices(readCoverage(coverage).teams);
    void this._fetchTaskDueDates();
    return true;
  }

  private _offerServices(teams: readonly CoverageTeam[]): void {
    const isFirst = (team: CoverageTeam) => teams.find(it => it.service_cd === team.service_cd) === team;
    this._services = teams.filter(isFirst);
    this._service.options = [
      { value: 0, label: '-' },
      ...this._services.map(({ team_id, facility_name, service_name }) => ({
        value: team_id,
        label: `${facility_name} - ${service_name}`,
      })),
    ];
    const chosen = this._defaultService();
    this._service.values = chosen ? [chosen.team_id] : [];
    this._validateRequiredFields();
  }

  /** The one that was asked for, the only one, or the only one that the user belongs to. */
  private _defaultService(): CoverageTeam | undefined {
    const { _services: services } = this;
    const wanted = services.find(({ team_id }) => team_id === numberOf(this.options.task_team));
    if (wanted) return wanted;
    const own = new Set(this.parent.userPrefs.team_list?.map(({ code }) => code));
    const offered = services.length === 1 ? services : services.filter(({ team_id }) => own.has(team_id));
    return offered.length === 1 ? offered[0] : undefined;
  }

  private get _chosenService(): CoverageTeam | undefined {
    return this._services.find(({ team_id }) => team_id === this._service.values[0]);
  }

  private _serviceChosen(): void {
    this._validateRequiredFields();
    void this._fetchTaskDueDates();
  }

  private _openPicker(): void {
    const SelectRegarding = screenClass('DMInboxSelectRegarding');
    const picker = new SelectRegarding(
      this.parent,
      ({ display_name }, { encntr_id }) => {
        void this._addRegarding(encntr_id, display_name);
        this.parent.goBack();
      },
      {
        select_encounter: true,
        title: 'Select patient',
        sub_header: 'Who is this conversation about?',
      },
    );
    this.parent.openPage(picker.render(), null, true);
  }

  async _addRegarding(encntr_id: number, name: string): Promise<void> {
    this._removeRegarding();
    this.data.encntr_id = encntr_id;
    this.data.patient_name = name;
    this._showLoading(true);
    const isKnown = await this._fetchPatient();
    if (isKnown) this._showLoading(false);
    else if (isKnown === false) this._removeRegarding();
  }

  /** Nothing of this patient may reach the next one's task. */
  private _removeRegarding(): void {
    this._patients.cancel();
    this._taskLists.cancel();
    this._dataPatientId = undefined;
    this._showLoading(false);
    Object.assign(this.data, { encntr_id: null, ...nobody });
    this._offerServices([]);
  }

  private _showLoading(isLoading: boolean): void {
    this._service.disabled = isLoading;
    this._service.element.ariaBusy = String(isLoading);
  }

  // The due time

  private _taskListRequest(): TaskChoicesRequest {
    const { person_id, encntr_id } = this._data;
    const service = this._chosenService;
    return {
      person_id,
      encntr_id,
      team_id: service?.team_id ?? null,
      service_cd: service?.service_cd ?? null,
      element_type_id: this.parent.config.const_tasks_elmt_type_id ?? 0,
    };
  }

  async _fetchTaskDueDates(): Promise<void> {
    const isLatest = this._taskLists.start();
    this._dataPatientId = undefined;
    const resource = '/pt_data/task_list/get';
    const options = { action: 'retrieve task due dates' };
    const found = await tryAsk(this, '_fetchTaskDueDates', resource, this._taskListRequest(), options);
    if (!found || !isLatest()) return;
    this._dataPatientId = numberOf(found.data_patient_id);
    this._dueOptions = readDueOptions(found);
    const spoken = this._spokenDueDate();
    const now = new Date();
    if (spoken && this._dueOptions.some(option => optionDueDate(option, now) === spoken))
      this._data.due_date = spoken;
    this._offerDueDates();
  }

  private _spokenDueDate(): string {
    const { task_due_date, task_due_time } = this._data;
    if (!task_due_date || !task_due_time) return '';
    const [hour, minute] = task_due_time.split(':').map(Number);
    return dayjs(task_due_date)
      .hour(hour ?? 0)
      .minute(minute ?? 0)
      .format(dueDateForm);
  }

  private _offerDueDates(): void {
    const { due_date, custom_option_date } = this._data;
    const now = new Date();
    const isSpoken = this._spokenDueDate() !== '';
    const offered: SelectOption<string>[] = this._dueOptions
      .filter(({ due_days }) => due_days >= 0)
      .map(option => ({ value: optionDueDate(option, now), label: optionLabel(option, now) }))
      .filter(({ value }) => isSpoken || (readDate(value) ?? now) > now);
    // What is chosen stays in sight when its time has passed.
    for (const date of new Set([due_date, custom_option_date]))
      if (date && !offered.some(({ value }) => value === date))
        offered.push({ value: date, label: this._siteDate(date) });
    this._dueDate.options = [{ value: '', label: '-' }, ...offered, { value: otherDate, label: 'Other...' }];
    this._dueDate.values = [due_date];
  }

  private _dueDateChosen(value: string): void {
    const { custom_option_date } = this._data;
    Object.assign(this._data, { task_due_date: '', task_due_time: '' });
    const isOther = value === otherDate || (value !== '' && value === custom_option_date);
    this._data.due_date = isOther ? custom_option_date : value;
    if (isOther) this._showInputDate(true);
  }

  private _showInputDate(isShown: boolean): void {
    const field = part(this.jqDom, '.k7r-dm-task-other-date', HTMLElement);
    field.hidden = !isShown;
    this._dueDate.element.hidden = isShown;
    this._offerDueDates();
    if (isShown) part(field, 'input', HTMLInputElement).focus();
  }

  private _otherDatePicked(day: string): void {
    const date = dayjs(day);
    const now = dayjs();
    if (!date.isValid()) return;
    if (date.isBefore(now.subtract(1, 'year')) || date.isAfter(now.add(1, 'year'))) {
      this.parent.showNotification('Please choose a date within a year from today.', { type: 'error' });
      return;
    }
    this.data.custom_option_date = date.format(dueDateForm);
    this._data.due_date = this._data.custom_option_date;
  }

  private _siteDate(date: string): string {
    return this.parent.daxelMobileUtilities._parseAndFormatDateContent(date);
  }
}

function patientOf({ person_id, full_name, mrn, nurse_unit }: EncounterInfo): Patient {
  if (!numberOf(person_id)) return nobody;
  return {
    person_id: numberOf(person_id),
    patient_name: textOf(full_name),
    patient_details: [mrn, nurse_unit].map(textOf).filter(Boolean).join('\u00a0\u00a0 '),
  };
}

/** Whether a task of the list is the one that was sent, and not done yet. */
function isOpenAs(task: TaskRecord, { descr, due_date }: TaskUpdate): boolean {
  const isDue = due_date === '' || writtenDueDate(task.due_date) === due_date;
  return task.complete_ind === 0 && isDue && isSame(task.descr, descr);
}
