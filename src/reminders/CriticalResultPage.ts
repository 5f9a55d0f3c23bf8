import type { DAXELMobile } from '../app/DAXELMobile';
import { inertWhile } from '../app/pages/inertWhile';
import { part } from '../app/pages/part';
import type { Entry } from '../app/requests/journal';
import type { RequestOf } from '../app/requests/Resources';
import { store, type Verdict } from '../app/requests/store';
import type { StoringResource } from '../app/requests/storedThings';
import { ComponentBase, type ComponentDefaults, copyOf } from '../framework';
import { withNormalcy } from '../results/normalcyMark';
import { screenClass } from '../start';
import { closeToast, type Markup, markup, onActions, pages } from '../ui';
import './CriticalResultPage.css';
import template from './CriticalResultPage.html?raw';
import type { CriticalResultDialogData } from './criticalResult';
import { currentState } from './currentState';
import { brief } from './texts';

export interface CriticalPageData extends CriticalResultDialogData {
  is_sending: boolean;
}

interface PageView {
  title: string;
  canConfirm: boolean;
  /** Below the result: what else the alert says, and who has written it. */
  line?: string;
  by?: string;
}

/** What the pages share that acknowledge, reject or forward a critical result: whose and which it is, and the way back. */
export abstract class CriticalResultPage<
  D extends CriticalPageData = CriticalPageData,
> extends ComponentBase<D> {
  /** Resolves once the server has stored what the page is for, also when the user has left it by then. */
  abstract readonly stored: Promise<void>;
  /** The page of the alert that has led here: what is done here has done with it, too. */
  private readonly _alertPage: HTMLElement | null = null;

  constructor(className: string, defaults: ComponentDefaults, parent: DAXELMobile, data: Partial<D>) {
    super(className, defaults, parent, copyOf(data));
    this.addTemplate('k7r_tpl_dm_critical_result_page', template);
    const { person_id, encntr_id, patient_name, event_type } = this._data;
    if (event_type === 'CLINICAL-VIEWER') this._alertPage = pages.active;
    if (!person_id) return;
    const Banner = screenClass('DMHandoffBanner');
    this.registerChild(
      new Banner(parent, { person_id, encntr_id, listed_name: patient_name, is_member_team: true }),
      'handoff-banner',
    );
  }

  /** For every message: it covers the page, and stays while the user goes on to another patient. */
  get whose(): Markup {
    const { patient_name, event_desc, event_value, reminder_title } = this._data;
    return markup`<p><b>${patient_name}</b> ${brief(event_desc, event_value) || reminder_title}</p>`;
  }

  /** "Confirm" has been tapped. */
  protected abstract _confirm(): unknown;

  /** Whose result it is and which, then what the page asks. */
  protected _renderPage({ title, canConfirm, line, by }: PageView, ...content: HTMLElement[]): HTMLElement {
    const { person_id, patient_name, event_dt_tm, status_ind, others, is_sending } = this._data;
    const normalcy = status_ind === 4 ? 'critical' : [1, 3].includes(status_ind) ? 'abnormal' : '';
    const page = this.renderTemplate('k7r_tpl_dm_critical_result_page', {
      person_id,
      patient_name,
      title,
      results: [
        { value: withNormalcy(this._event, normalcy), line, event_dt_tm, by },
        ...others.map(it => ({ ...it, value: withNormalcy(it.event_value, 'critical') })),
      ],
      can_confirm: canConfirm && !is_sending,
    });
    part(page, 'main', HTMLElement).append(...content);
    const confirm = () => {
      closeToast(); // it may tell of the try before
      this._confirm();
    };
    onActions(page, { leave: () => this.parent.goBack(), confirm });
    return page;
  }

  protected override _afterRender(element: HTMLElement): void {
    this.parent._jqmEnhance(element);
  }

  protected get _event(): string {
    const { event_desc, event_value, reminder_title } = this._data;
    return `${event_desc} ${event_value}`.trim() || reminder_title;
  }

  /** The user may have gone on without waiting. */
  protected get _isOnScreen(): boolean {
    return this.jqDom === pages.active;
  }

  /** Nothing else can be written or sent until the work has ended. */
  async _cover<T>(work: Promise<T>): Promise<T> {
    this.data.is_sending = true;
    const fields = part(this.jqDom, 'main', HTMLElement);
    const result = await this.parent.coverWhile(inertWhile(work, fields), this.jqDom);
    this.data.is_sending = false;
    return result;
  }

  /** Who has gone back already stays where they are. */
  protected _leave(): void {
    if (this.signal.aborted) return;
    if (this._alertPage) this.parent.closePage(this._alertPage);
    this.parent.closePage(this.jqDom);
  }

  /**
   * Stores one thing, and tells nobody what has become of it; `words` say why it is not done. `isThere` is asked when no
   * answer has come, and before the next try. `draft`: what the user has written for it.
   */
  async _store<R extends StoringResource>(
    method: string,
    resource: R,
    request: RequestOf<R>,
    isThere: () => Promise<boolean>,
    draft?: Entry,
  ): Promise<Verdict> {
    const { reminder_id: id, patient_name: name, encntr_id } = this._data;
    const { parent, className, signal } = this;
    const { items } = await store({ parent, className, signal, draft }, method, resource, request, {
      items: [{ id, name, encntr_id }],
      look: async waiting => ((await isThere()) ? waiting : []),
    });
    return items[0] ?? { outcome: 'unknown', words: '' };
  }

  /** Whether the server has marked the alert so, if it is among the latest critical ones. */
  protected async _isMarked(state: 'acknowledged_ind' | 'rejected_ind'): Promise<boolean> {
    const { reminder_id } = this._data;
    const alert = { reminder_id, reminder_class: 'CRITICAL_RESULT' };
    return (await currentState(this.parent, alert))?.[state] === 1;
  }
}
