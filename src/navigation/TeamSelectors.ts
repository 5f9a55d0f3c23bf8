import type { DAXELMobile } from '../app/DAXELMobile';
import { Latest } from '../app/Latest';
import { type NavFilter, savedNavFilter } from '../app/navFilter';
import type { Failure } from '../app/Reports';
import { markup } from '../ui';
import { type TeamItem, TeamLevel } from './TeamLevel';
import { _getFacilityList, _getServiceList, _getSubTeamList, _getTeamList } from './teamLists';

interface TeamSelectorsSettings {
  /** There is something to choose from now. */
  onFirstLoaded(): void;
  /** What is chosen, or offered, has changed. */
  onChanged(): void;
  /** A list that had covered the panel has closed. */
  onPageClosed(): void;
}

/** A list of any level. */
interface Level {
  readonly element: HTMLElement;
  readonly chosen: readonly { name: string }[];
  disable(): void;
  load(): Promise<() => void>;
  take(): void;
  focus(): void;
}

/** Facility, service, team and sub-team: each list offers what belongs to the choice above it. */
export class TeamSelectors {
  readonly element = markup`<div class="k7r-dm-nav-levels"></div>`.toElement();
  /** Whether the lists fit the choice. */
  state: 'loading' | 'loaded' | 'failed' = 'failed';
  /** Loads again what did not come. */
  retry = () => this._renderSelectors();
  private _hasLoaded = false;
  private readonly _facility = this._level('Facility:', () => _getFacilityList(this._app));
  private readonly _service = this._level(
    'Service:',
    () => _getServiceList(this._app, this._facility.chosen),
    this._facility,
  );
  private readonly _team = this._level(
    'Team:',
    () => _getTeamList(this._app, this._service.chosen),
    this._service,
  );
  private readonly _subTeam = this._level(
    'Sub-Team:',
    () => _getSubTeamList(this._app, this._team.chosen),
    this._team,
  );
  /** With what a failure calls each list. */
  private readonly _levels = new Map<Level, string>([
    [this._facility, 'facility list'],
    [this._service, 'service list'],
    [this._team, 'teams list'],
    [this._subTeam, 'subteams list'],
  ]);
  private readonly _loads = new Latest();
  private _loaded = Promise.resolve(false);

  constructor(
    private readonly _app: DAXELMobile,
    private readonly _settings: TeamSelectorsSettings,
  ) {
    this.element.append(...[...this._levels.keys()].map(({ element }) => element));
  }

  /** What is being chosen; the patient list knows only what was saved. */
  get currentSelections(): NavFilter {
    return {
      facility: [...this._facility.chosen],
      service: [...this._service.chosen],
      team: [...this._team.chosen],
      subteam: [...this._subTeam.chosen],
    };
  }

  /** Loads all lists for the choice that was saved. */
  _renderSelectors(): void {
    const { facility, service, team, subteam } = savedNavFilter(this._app.userPrefs);
    this._facility.chosen = facility;
    this._service.chosen = service;
    this._team.chosen = team;
    this._subTeam.chosen = subteam;
    this.retry = () => this._renderSelectors();
    const levels = [...this._levels.keys()];
    for (const level of levels) level.disable();
    this._run(async isLatest => {
      const lists = levels.map(level => this._load(level, isLatest));
      for (const show of await Promise.all(lists)) if (isLatest()) show();
      if (!isLatest() || this._hasLoaded) return;
      this._hasLoaded = true;
      this._settings.onFirstLoaded();
      this._app.mediator.broadcast('NavPanelReload', [false]);
    });
  }

  /** Whether the lists fit the choice, once those under way have come. */
  async whenLoaded(): Promise<boolean> {
    const loaded = this._loaded;
    const isComplete = await loaded;
    return loaded === this._loaded ? isComplete : this.whenLoaded();
  }

  private _level<Code extends string | number>(
    label: string,
    fetch: () => Promise<TeamItem<Code>[]>,
    above?: Level,
  ): TeamLevel<Code> {
    const level: TeamLevel<Code> = new TeamLevel<Code>({
      label,
      fetch,
      parents: above && (() => above.chosen.map(({ name }) => name)),
      onClosed: (changed, asPage) => {
        if (changed || this._isLast(level)) this._change(level);
        if (!asPage) return;
        this._settings.onPageClosed();
        level.focus();
      },
    });
    return level;
  }

  /** This list is taken over whenever it closes: saved sub-teams that no longer exist go with that. */
  private _isLast(level: Level): boolean {
    return level === this._subTeam;
  }

  private _change(level: Level): void {
    level.take();
    this._reloadBelow(level);
  }

  /** One list after the other: each keeps of its choice what the new choice above it still offers. */
  private _reloadBelow(changed: Level): void {
    this.retry = () => this._reloadBelow(changed);
    const levels = [...this._levels.keys()];
    const below = levels.slice(levels.indexOf(changed) + 1);
    for (const level of below) level.disable();
    this._run(async isLatest => {
      for (const level of below) {
        const show = await this._load(level, isLatest);
        if (!isLatest()) return;
        show();
        level.take();
      }
    });
  }

  /** Only the newest work counts: what comes of an older one is dropped. */
  private _run(work: (isLatest: () => boolean) => Promise<void>): void {
    const isLatest = this._loads.start();
    const enter = (state: typeof this.state) => {
      this.state = state;
      if (state === 'failed') for (const { element } of this._levels.keys()) element.ariaBusy = 'false';
      this._settings.onChanged();
      return state === 'loaded';
    };
    enter('loading');
    this._loaded = work(isLatest).then(
      () => isLatest() && enter('loaded'),
      (failure: Failure) => {
        if (!isLatest()) return false;
        this._loads.cancel();
        this._app.reportFailure(failure, { component: 'DMNavPanel', method: '_renderSelectors' });
        // Once there has been something to choose from, the panel tries again when it opens.
        if (!this._hasLoaded) this._offerRetry(failure);
        return enter('failed');
      },
    );
  }

  private async _load(level: Level, isLatest: () => boolean): Promise<() => void> {
    try {
      return await level.load();
    } catch (failure) {
      if (isLatest())
        this._app.reportFailure(String(failure), {
          component: 'DMNavPanel',
          method: '_load',
          errorType: 'AJAX_FAILED',
          action: `retrieve ${this._levels.get(level)}`,
        });
      throw failure;
    }
  }

  private _offerRetry(failure: Failure): void {
    const { _app: app } = this;
    // The dialog of another failure may answer for this one; its second button doesn't say "Log out".
    const isAsked = app.listNetworkErrorDialogs.length === 0;
    app.showNetworkErrorDialog(
      () => {
        app.mediator.broadcast('NavPanelReload', [true]);
        this._renderSelectors();
      },
      () => isAsked && app.logOut(),
      {
        error_title: 'Unable to load the Navigation Panel.',
        error_description:
          'Failed to retrieve team configuration data. Check your internet connection and try again.',
        default_buttons: { cancel_button_label: 'Log out' },
        response_obtained_from_request: String(failure),
      },
    );
  }
}
