import type { DAXELMobile } from '../app/DAXELMobile';
import { tryAsk } from '../app/requests/ask';
import { Latest } from '../app/requests/Latest';
import { ComponentBase, type ComponentDefaults } from '../framework';
import { onActions } from '../ui';
import './DMNotifySetEventCode.css';
import template from './DMNotifySetEventCode.html?raw';
import type { CodeValueResult, SubscriptionTrigger } from './subscriptionResources';

interface EventCodeData {
  search_input: string;
  show_all_selected: boolean;
  /** Null before the first search. */
  event_list: CodeValueResult[] | null;
}

const everything: CodeValueResult = {
  code_set: 0,
  code_set_display: '',
  code_value: 0,
  code_display: '*',
  code_meaning: 'All values',
  code_descr: 'All values',
};

const defaults: ComponentDefaults<DMNotifySetEventCode> = {
  templates: { k7r_tpl_dm_notify_set_event_code: template },
  uiBindings: { event_list: ['.k7r-dm-event-codes'] },
  data: { search_input: '', show_all_selected: false, event_list: null },
};

/** The choice of the clinical event that a subscription watches. */
export class DMNotifySetEventCode extends ComponentBase<EventCodeData> {
  private readonly _searches = new Latest();

  constructor(
    parent: DAXELMobile,
    private readonly _onPicked: (trigger: SubscriptionTrigger) => void,
  ) {
    super('DMNotifySetEventCode', defaults, parent);
    this.init();
  }

  protected override _render(parts?: readonly string[]): HTMLElement {
    const { event_list } = this._data;
    const events = event_list?.map((event, index) => ({ ...event, index }));
    const element = this.renderTemplate('k7r_tpl_dm_notify_set_event_code', { events });
    if (!parts) this._setupEvents(element);
    return element;
  }

  _setupEvents(element: HTMLElement): void {
    const [text, all] = element.querySelectorAll('input');
    const button = element.querySelector<HTMLButtonElement>('[data-action=search]');
    if (!text || !all || !button) return;
    const follow = () => {
      if (all.checked) text.value = '';
      text.disabled = all.checked;
      this._data.search_input = text.value;
      this._data.show_all_selected = all.checked;
      button.disabled = !all.checked && !text.value;
    };
    text.addEventListener('input', follow);
    all.addEventListener('change', follow);
    element.querySelector('form')?.addEventListener('submit', event => {
      event.preventDefault();
      text.blur(); // the phone's keyboard gives way to the results
      void this._fnRunSearch();
    });
    onActions(element, { back: () => this.parent.closePage(this.jqDom) });
    element.addEventListener('click', ({ target }) => {
      const row = target instanceof Element && target.closest<HTMLElement>('[data-index]');
      if (row) this._pick(Number(row.dataset.index));
    });
  }

  async _fnRunSearch(): Promise<void> {
    const { search_input, show_all_selected } = this._data;
    const request = {
      ...(!show_all_selected && { search_terms: [{ keyword: search_input }] }),
      code_sets: [{ code_set: 72 as const }],
      smart_search_ind: true as const,
    };
    const isLatest = this._searches.start(); // all events may take so long that their user goes on without them
    const options = { action: 'search the clinical events', isLatest };
    const answer = tryAsk(this, '_fnRunSearch', '/code_value/search', request, options);
    const reply = await this.parent.coverWhile(answer, this.jqDom);
    if (!isLatest()) return;
    // Those of the search before would look like the answer.
    this.data.event_list = reply ? [everything, ...reply.search_results] : null;
  }

  private _pick(index: number): void {
    const event = this._data.event_list?.[index];
    if (!event) return;
    this._onPicked({
      parent_entity_name: 'EVENT_CD',
      parent_entity_id: Number(event.code_value),
      parent_entity_desc: event.code_display,
    });
    this.parent.closePage(this.jqDom);
  }
}
