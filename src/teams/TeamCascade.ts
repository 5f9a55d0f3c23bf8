import type { DAXELMobile } from '../app/DAXELMobile';
import type { NavFilter, NavFilterEntry } from '../app/navFilter';
import type { Failure } from '../app/Reports';
import { Latest } from '../app/requests/Latest';
import { markup } from '../ui';
import { OneTeamLevel } from './OneTeamLevel';
import { type TeamItem, TeamLevel } from './TeamLevel';
import { _getFacilityList, _getServiceList, _getSubTeamList, _getTeamList } from './teamLists';

export type LevelName = keyof NavFilter;

type Choose<Code> = (offered: readonly TeamItem<Code>[]) => NavFilterEntry<Code> | undefined;

/** For who asks for one team: what each list chooses by itself when it has come, and what its entries are called. */
export interface OneTeamRules {
  facility: Choose<string>;
  service: Choose<number>;
  team: Choose<number>;
  subteam: Choose<number>;
  /** An entry's text, by which they are sorted; otherwise its name, in the hospital's order. */
  textOf?(item: TeamItem<unknown>): string;
  /** In place of asking for them. */
  facilities?: readonly TeamItem<string>[];
  /** What the sub-team is called that stands for the whole team. */
  wholeTeam?: string;
}

interface CascadeSettings {
  /** Without them, the user chooses as many as they like at each level. */
  oneTeam?: OneTeamRules;
  /** What is chosen, or offered, has changed. */
  onChanged(): void;
  /** A list that had covered the page has closed. */
  onPageClosed?(): void;
  onListFailed(failure: Failure, level: LevelName): void;
  /** After that: the lists don't fit the choice. */
  onFailed?(failure: Failure): void;
  /** Ends what is under way. */
  signal?: AbortSignal;
}

/** A list of any level. */
interface Level {
  readonly element: HTMLElement;
  readonly chosen: readonly { name: string }[];
  disable(): void;
  load(): Promise<() => void>;
  take(): void;
  focus(): void;
  checkChosen?(): boolean;
}

/** A level, and how its choice is read and written. */
type LevelOf<Code> = Level & { chosen: NavFilterEntry<Code>[] };

/** Facility, service, team and sub-team: each list offers what belongs to the choice above it. */
export class TeamCascade {
  readonly element = markup`<div></div>`.toElement();
  /** Whether the lists fit the choice. */
  state: 'loading' | 'loaded' | 'failed' = 'failed';
  /** Loads again what did not come. */
  retry = () => {};
  private readonly _facility: LevelOf<string>;
  private readonly _service: LevelOf<number>;
  private readonly _team: LevelOf<number>;
  private readonly _subTeam: LevelOf<number>;
  private readonly _levels: ReadonlyMap<Level, LevelName>;
  private readonly _loads = new Latest();
  private _loaded = Promise.resolve(false);

  constructor(
    app: DAXELMobile,
    private readonly _settings: CascadeSettings,
  ) {
    const { oneTeam: rules, signal } = _settings;
    const fetchFacilities = async () => rules?.facilities ?? (await _getFacilityList(app, signal));
    this._facility = this._level('Facility:', rules?.facility, fetchFacilities);
    const fetchServices = () => _getServiceList(app, this._facility.chosen, signal);
    this._service = this._level('Service:', rules?.service, fetchServices, this._facility);
    const fetchTeams = () => _getTeamList(app, this._service.chosen, signal);
    this._team = this._level('Team:', rules?.team, fetchTeams, this._service);
    const fetchSubTeams = () => _getSubTeamList(app, this._team.chosen, signal, rules?.wholeTeam);
    this._subTeam = this._level('Sub-Team:', rules?.subteam, fetchSubTeams, this._team);
    this._levels = new Map<Level, LevelName>([
      [this._facility, 'facility'],
      [this._service, 'service'],
      [this._team, 'team'],
      [this._subTeam, 'subteam'],
    ]);
    this.element.append(...[...this._levels.keys()].map(({ element }) => element));
  }

  get chosen(): NavFilter {
    return {
      facility: [...this._facility.chosen],
      service: [...this._service.chosen],
      team: [...this._team.chosen],
      subteam: [...this._subTeam.chosen],
    };
  }

  /** Loads all lists at once for a choice made before. */
  show({ facility, service, team, subteam }: NavFilter, onLoaded?: () => void): void {
    this._facility.chosen = facility;
    this._service.chosen = service;
    this._team.chosen = team;
    this._subTeam.chosen = subteam;
    const levels = [...this._levels.keys()];
    for (const level of levels) level.disable();
    this._run(async isLatest => {
      const lists = levels.map(level => this._load(level, isLatest));
      for (const show of await Promise.all(lists)) if (isLatest()) show();
      if (isLatest()) onLoaded?.();
    });
  }

  /** Loads one list after the other: each keeps of its choice what the one above it offers, or chooses by its rule. */
  load(from = 0): void {
    this.retry = () => this.load(from);
    const levels = [...this._levels.keys()].slice(from);
    for (const level of levels) level.disable();
    this._run(async isLatest => {
      for (const level of levels) {
        const show = await this._load(level, isLatest);
        if (!isLatest()) return;
        show();
        level.take();
      }
    });
  }

  /** Whether the lists fit the choice, once those under way have come. */
  async whenLoaded(): Promise<boolean> {
    const loaded = this._loaded;
    const isComplete = await loaded;
    return loaded === this._loaded ? isComplete : this.whenLoaded();
  }

  /** Whether a team has been chosen. Otherwise its lists say what is missing, and the first of them is led to. */
  checkChosen(): boolean {
    const missing = [...this._levels.keys()].filter(level => level.checkChosen?.() === false);
    missing[0]?.focus();
    return missing.length === 0;
  }

  private _level<Code extends string | number>(
    label: string,
    choose: Choose<Code> | undefined,
    fetch: () => Promise<readonly TeamItem<Code>[]>,
    above?: Level,
  ): LevelOf<Code> {
    const onClosed = (changed: boolean, asPage: boolean) => {
      // The last list is taken over whenever it closes: saved sub-teams that no longer exist go with that.
      if (changed || above === this._team) this._change(level);
      if (!asPage) return;
      this._settings.onPageClosed?.();
      level.focus();
    };
    const parents = above && (() => above.chosen.map(({ name }) => name));
    const textOf = this._settings.oneTeam?.textOf;
    const level: LevelOf<Code> = choose
      ? new OneTeamLevel<Code>({ label, fetch, choose, textOf, onClosed })
      : new TeamLevel<Code>({ label, fetch, parents, onClosed });
    return level;
  }

  private _change(level: Level): void {
    level.take();
    this.load([...this._levels.keys()].indexOf(level) + 1);
  }

  /** Only the newest work counts: what comes of an older one is dropped. */
  private _run(work: (isLatest: () => boolean) => Promise<void>): void {
    const isNewest = this._loads.start();
    const isLatest = () => isNewest() && !this._settings.signal?.aborted;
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
        this._settings.onFailed?.(failure);
        return enter('failed');
      },
    );
  }

  private async _load(level: Level, isLatest: () => boolean): Promise<() => void> {
    try {
      return await level.load();
    } catch (failure) {
      const name = this._levels.get(level);
      if (name && isLatest()) this._settings.onListFailed(String(failure), name);
      throw failure;
    }
  }
}
