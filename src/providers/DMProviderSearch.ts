import type { DAXELMobile } from '../app/DAXELMobile';
import { earlierResults } from '../app/pages/earlierResults';
import { part } from '../app/pages/part';
import { attempt } from '../app/requests/ask';
import { Latest } from '../app/requests/Latest';
import type { RequestOf } from '../app/requests/Resources';
import { ComponentBase, type ComponentDefaults, type Reject, type Resolve } from '../framework';
import { type EntityToken, isSameEntity } from '../recipients/EntityToken';
import { announce, closeToast, type Markup, markup, onActions, onTap } from '../ui';
import './DMProviderSearch.css';
import template from './DMProviderSearch.html?raw';
import {
  findProviders,
  type OfferedProvider,
  recentProviders,
  searchTerms,
  shownName,
} from './providerDirectory';
import { providerList } from './providerList';

interface ProviderSearchData {
  provider_name: string;
  physicians_only: boolean;
  in_house_only: boolean;
  is_searching: boolean;
  /** Null before the first search. */
  search_results: OfferedProvider[] | null;
  /** The name by which these were searched for. */
  searched_name: string;
  /** Another name has been typed since. */
  are_earlier: boolean;
  /** The recent ones; null until they are there. */
  coverage_list: OfferedProvider[] | null;
  user_prompt: string | null;
  prompt_details: Markup | null;
  /** The creator's own list: a change of it shows here. */
  selections: EntityToken[];
}

interface ProviderSearchOptions {
  /** Each row has a box, ticked while the provider is among the selections. */
  select_multiple: boolean;
  /** Offers only users of the app's messages. */
  disable_non_mobile: boolean;
  /** Offers the user among the recent providers. */
  show_self: boolean;
  /** Offers "no provider" among them. */
  show_remove: boolean;
  /** A page with a way back, or only its content. */
  render_full_page: boolean;
  show_instructions: boolean;
}

type Choose = (provider: OfferedProvider) => void;

const results = ['.k7r-dm-provider-results'];
const recent = ['.k7r-dm-recent-providers'];
const filters = ['.k7r-dm-provider-filters'];

const defaults: ComponentDefaults<DMProviderSearch> = {
  templates: { k7r_tpl_dm_handoff_select_provider: template },
  initList: [{ method: '_fetchRecentProviders', blocks: false }],
  uiBindings: {
    is_searching: results,
    search_results: results,
    are_earlier: results,
    '/^coverage_list/': recent,
    '/^selections/': [...results, ...recent],
    physicians_only: filters,
    in_house_only: filters,
    user_prompt: ['.k7r-dm-provider-prompt'],
    prompt_details: ['.k7r-dm-provider-prompt-details'],
  },
  data: {
    provider_name: '',
    physicians_only: false,
    in_house_only: true,
    is_searching: false,
    search_results: null,
    searched_name: '',
    are_earlier: false,
    coverage_list: null,
    user_prompt: null,
    prompt_details: null,
    selections: [],
  },
};

const mostRecent = 5;
const mostResults = 20;

/** Offers clinicians: those to whom the user lately signed patients out, and those found by name. */
export class DMProviderSearch extends ComponentBase<ProviderSearchData, ProviderSearchOptions> {
  /** The recent ones could not be loaded. */
  lacksRecent = false;
  private readonly _searches = new Latest();

  /** A tap only calls one of the two: what it means, and who is selected then, is the creator's affair. */
  constructor(
    parent: DAXELMobile,
    private readonly _selectProvider?: Choose | null,
    private readonly _deselectProvider?: Choose | null,
    data?: Partial<ProviderSearchData>,
    options?: Partial<ProviderSearchOptions>,
  ) {
    super('DMProviderSearch', defaults, parent, data, {
      select_multiple: false,
      disable_non_mobile: false,
      show_self: true,
      show_remove: true,
      render_full_page: true,
      show_instructions: true,
      ...options,
    });
    this.init();
  }

  async _fetchRecentProviders(resolve: Resolve, reject: Reject): Promise<void> {
    const { parent, signal } = this;
    const { show_self, show_remove } = this.options;
    const payload = { user_id: parent.userId ?? 0 };
    const providers = await attempt(this, recentProviders(parent, payload), {
      method: '_fetchRecentProviders',
      resource: '/pt_list/sign_out/providers/get',
      payload,
      action: 'retrieve recent providers',
      givesWay: true,
      isLatest: () => !signal.aborted,
    });
    this.lacksRecent = !providers;
    this.data.coverage_list = (providers ?? []).filter(
      ({ person_id }) => (show_self || person_id !== parent.userId) && (show_remove || person_id !== 0),
    );
    if (providers) resolve();
    else reject();
  }

  protected override _render(parts?: readonly string[]): HTMLElement {
    const { user_prompt, coverage_list, search_results, is_searching } = this._data;
    const element = this.renderTemplate('k7r_tpl_dm_handoff_select_provider', {
      ...this._data,
      ...this.options,
      prompt: user_prompt || 'Please select a provider below.',
      recent_providers: coverage_list
        ? coverage_list.length > 0 && this._renderProviderList(coverage_list, mostRecent)
        : spinner('Loading recent providers'),
      results: is_searching ? spinner('Searching') : search_results && this._renderResults(search_results),
    });
    if (!parts) this._setupEvents(element);
    return element;
  }

  protected override _afterRender(element: HTMLElement): void {
    if (element === this.jqDom) this.parent._jqmEnhance(element);
  }

  protected override _postRefresh(full: boolean, oldElement: HTMLElement): void {
    super._postRefresh(full, oldElement);
    this.parent._jqmEnhance(this.jqDom);
    // The results may begin below the edge of the screen.
    part(this.jqDom, '[type="submit"]', HTMLButtonElement).ariaBusy = String(this._data.is_searching);
  }

  protected override _destroy(): void {
    this._searches.cancel();
  }

  /** Says what the provider is chosen for. */
  setUserPrompt(prompt: string, details: Markup | null = null): void {
    if (typeof prompt !== 'string') {
      throw new TypeError(
        'DMProviderSearch::setUserPrompt cannot continue -- provided prompt is not a string.',
      );
    }
    this.data.user_prompt = prompt;
    this.data.prompt_details = details;
  }

  private _setupEvents(element: HTMLElement): void {
    const { _data: data } = this;
    const form = part(element, 'form', HTMLFormElement);
    const field = part(form, '.ui-input', HTMLInputElement);
    field.addEventListener('input', () => {
      data.provider_name = field.value;
      this._compareResults();
    });
    form.addEventListener('change', ({ target }) => {
      if (!(target instanceof HTMLInputElement)) return;
      if (target.name === 'physicians_only') data.physicians_only = target.checked;
      if (target.name === 'in_house_only') data.in_house_only = target.checked;
    });
    form.addEventListener('submit', event => {
      event.preventDefault();
      field.blur(); // the phone's keyboard gives way to the results
      void this._searchProvider();
    });
    onActions(element, {
      back: () => this.parent.goBack(),
      clear: () => {
        field.value = '';
        Object.assign(this.data, { provider_name: '', physicians_only: false, in_house_only: true });
        this._compareResults();
      },
    });
    onTap(
      element,
      (_tap, row) => {
        const list = row.closest('.k7r-dm-provider-results') ? data.search_results : data.coverage_list;
        const provider = list?.find(({ person_id }) => person_id === Number(row.dataset.personId));
        if (provider) this._choose(provider);
      },
      { on: '[data-person-id]' },
    );
  }

  private _renderResults(found: readonly OfferedProvider[]): Markup | false {
    const { are_earlier, searched_name } = this._data;
    const list = this._renderProviderList(found, mostResults);
    return are_earlier ? found.length > 0 && earlierResults(searched_name, list) : list;
  }

  private _renderProviderList(providers: readonly OfferedProvider[], most: number): Markup {
    return providerList(
      providers.slice(0, most),
      provider => this._isDisabled(provider),
      this.options.select_multiple ? ({ person_id }) => this._isSelected(person_id) : undefined,
    );
  }

  private _choose(provider: OfferedProvider): void {
    const name = shownName(provider);
    if (this._isDisabled(provider)) {
      this.parent.showNotification(`${name} does not have mobile messaging enabled.`, { type: 'error' });
      return;
    }
    provider.full_name = name;
    const isSelected = this._isSelected(provider.person_id);
    const choose = isSelected ? this._deselectProvider : this._selectProvider;
    if (!choose) {
      throw new Error(
        `DMProviderSearch::${isSelected ? '_deselectProvider' : '_selectProvider'} cannot continue -- a callback function was not supplied to the constructor.`,
      );
    }
    choose(provider);
  }

  _isSelected(personId: number): boolean {
    const provider = { parent_entity_name: 'PROVIDER', parent_entity_id: personId };
    return this._data.selections.some(selected => isSameEntity(selected, provider));
  }

  private _isDisabled({ mobile_messaging_enabled_ind }: OfferedProvider): boolean {
    return mobile_messaging_enabled_ind === 0 && this.options.disable_non_mobile === true;
  }

  /** Searches for the typed name. Only the newest search shows its answer. */
  async _searchProvider(): Promise<void> {
    const { parent, data } = this;
    const terms = searchTerms(data.provider_name).map(term => ({ term }));
    if (terms.length === 0) {
      parent.showNotification(markup`Please enter a name into the <b>Search By Last Name</b> field.`, {
        type: 'error',
      });
      return;
    }
    const request: RequestOf<'/provider/search'> = {
      terms,
      physicians_only: data.physicians_only ? 1 : 0,
      inhouse_only: data.in_house_only ? 1 : 0,
      search_devices_ind: 0,
      limit_device_search_service: 0,
    };
    const searched_name = data.provider_name;
    closeToast(); // it may speak of the results before
    const isLatest = this._searches.start();
    data.is_searching = true;
    const found = await attempt(this, this._findProviders(request, isLatest), {
      method: '_searchProvider',
      resource: '/provider/search',
      payload: request,
      action: 'find providers',
      isLatest,
    });
    if (!isLatest()) return;
    data.is_searching = false;
    if (!found) return;
    data.search_results = found;
    data.searched_name = searched_name;
    this._compareResults();
    if (!data.are_earlier) this._bringResultsIntoView();
  }

  /** An empty field asks for nobody else. */
  private _compareResults(): void {
    const { provider_name, search_results, searched_name } = this._data;
    const isSame = searchTerms(provider_name).join() === searchTerms(searched_name).join();
    this.data.are_earlier = search_results !== null && provider_name.trim() !== '' && !isSame;
  }

  private async _findProviders(request: RequestOf<'/provider/search'>, isLatest: () => boolean) {
    const found = await findProviders(this.parent, request);
    if (found.length > 0 || !isLatest()) return found;
    // Perhaps the names were typed the other way round.
    return findProviders(this.parent, { ...request, terms: request.terms.toReversed() });
  }

  private _bringResultsIntoView(): void {
    this.flush();
    const query = part(this.jqDom, '.k7r-dm-provider-query', HTMLElement);
    if (!query.getClientRects().length) return; // the user has left the page
    const isStill = matchMedia('(prefers-reduced-motion: reduce)').matches;
    query.scrollIntoView({ block: 'start', behavior: isStill ? 'auto' : 'smooth' });
    const count = this._data.search_results?.length ?? 0;
    if (count <= mostResults) {
      announce(`${count} providers found`);
      return;
    }
    this.parent.showNotification(
      markup`Your search returned <b>${count} results</b>, but only the first ${mostResults} providers are shown. <b>Please narrow your search terms.</b>`,
      { type: 'warn', timeout: 7000 },
    );
  }
}

function spinner(label: string): Markup {
  return markup`<span class="ui-spinner" role="status" aria-label="${label}"></span>`;
}
