import type { DAXELMobile } from '../app/DAXELMobile';
import { type NavFilter, savedNavFilter, writeNavFilter } from '../app/navFilter';
import { part } from '../app/pages/part';
import { ask } from '../app/requests/ask';
import { isRefusal } from '../app/requests/ServerRefusal';
import { markup, pages } from '../ui';
import { RoleFilterSelectors } from './RoleFilterSelectors';
import { sameEntries, sameTeams, teamNames } from './records';
import { TeamSelectors } from './TeamSelectors';

interface Panel {
  openPanel(): void;
  closePanel(): void;
}

/** Whose patients are listed: the choice of teams with the button that applies it, and the role filters. */
export class TeamFilters {
  readonly element = markup`
    <section class="k7r-dm-nav-teams" aria-label="Teams">
      <p role="status"><span class="ui-spinner"></span><span class="ui-unseen">Loading the teams</span></p>
    </section>`.toElement();
  readonly roles: RoleFilterSelectors;
  private readonly _teams: TeamSelectors;
  /** Says that the list shows other teams than are chosen here. */
  private readonly _notice = markup`<p class="ui-note ui-warn" role="status"></p>`.toElement();
  private readonly _button =
    markup`<button type="button" class="ui-button ui-primary ui-wide"><ui-icon name="refresh"></ui-icon><span></span></button>`.toElement();
  /** Takes its own mask off the page. */
  private _uncover = () => {};
  /** While it closes for new teams: their patients come with the stored choice of roles. */
  private _isApplying = false;
  /** After a save without an answer: the hospital may have stored the choice all the same. */
  private _isInDoubt = false;

  constructor(
    private readonly _app: DAXELMobile,
    private readonly _panel: Panel,
    onFirstLoaded: () => void,
  ) {
    const onPageClosed = () => _panel.openPanel();
    this._teams = new TeamSelectors(_app, {
      onFirstLoaded: () => {
        this.element.replaceChildren(
          this._teams.lists.element,
          this._notice,
          this._button,
          this.roles.element,
        );
        onFirstLoaded();
      },
      onChanged: () => this._show(),
      onPageClosed,
    });
    this.roles = new RoleFilterSelectors(_app, {
      teams: () => this._teams.lists.chosen,
      onDone: () => _panel.closePanel(),
      onPageClosed,
    });
    this._button.addEventListener('click', () => void this._setMyTeam());
  }

  load(): void {
    this._teams._renderSelectors();
  }

  opened(): void {
    if (this._teams.lists.state === 'failed') this._teams.lists.retry();
    this._show();
  }

  closed(): void {
    // A long list has a page of its own; then the panel comes back.
    const isChoosing = pages.active?.querySelector('.ui-options');
    if (!this._isApplying && !isChoosing) this.roles.apply();
  }

  /** Drops what was chosen and not applied, and answers what was saved. */
  restore(): NavFilter {
    const saved = savedNavFilter(this._app.userPrefs);
    if (!sameTeams(saved, this._teams.lists.chosen)) this.load();
    return saved;
  }

  /** For newly loaded patients: the teams that the app knows must be theirs. */
  listLoaded(): void {
    if (!this._isInDoubt) return;
    this._isInDoubt = false;
    this._app.mediator.broadcast('SetTeamFilter');
  }

  /** For preferences that have been read again: they hold the choice that was saved. */
  prefsUpdated(): void {
    this._uncover();
  }

  /** Saves the choice. The page stays covered until the app knows it too. */
  async applyFilters(): Promise<void> {
    const { _app: app } = this;
    const uncover = app.showLoad();
    this._uncover = uncover;
    const resource = '/user/nav_filter/update';
    const payload = { nav_filter: writeNavFilter(this._teams.lists.chosen) };
    try {
      await ask(app, resource, payload, { isWrite: true });
    } catch (failure) {
      uncover();
      this._isInDoubt ||= !isRefusal(failure);
      const context = { component: 'DMNavPanel', method: 'applyFilters', resource, payload };
      app.reportFailure(failure, { ...context, action: 'apply team selections' });
      return;
    }
    this._isInDoubt = false;
    app.mediator.broadcast('SetTeamFilter');
    this._isApplying = true;
    this._panel.closePanel();
    this._isApplying = false;
  }

  private _show(): void {
    this._refreshApplyNavFiltersLabelButton();
    this.roles.show();
  }

  private _refreshApplyNavFiltersLabelButton(): void {
    const chosen = this._teams.lists.chosen;
    const applied = savedNavFilter(this._app.userPrefs);
    const isApplied =
      this._teams.lists.state === 'loaded' &&
      applied.service.length > 0 &&
      sameEntries(chosen.service, applied.service) &&
      sameEntries(chosen.team, applied.team);
    part(this._button, 'span', HTMLElement).textContent = isApplied ? 'Refresh List' : 'Set My Team';
    this._notice.hidden =
      applied.service.length === 0 || (isApplied && sameEntries(chosen.subteam, applied.subteam));
    this._notice.textContent = `Not applied yet. The list shows ${teamNames(applied)}.`;
  }

  private async _setMyTeam(): Promise<void> {
    const { _app: app } = this;
    const teams = this._teams.lists;
    this.roles.store();
    const uncover = teams.state === 'loading' ? app.showLoad() : undefined;
    const isComplete = await teams.whenLoaded();
    uncover?.();
    const { facility, service } = teams.chosen;
    if (!isComplete) {
      teams.retry();
      this._refuse(
        'The lists for your last change could not be loaded. They are being loaded again: please check your teams, then try once more.',
      );
    } else if (facility.length === 0 || service.length === 0)
      this._refuse('Please select one or more services before loading the patient list.');
    else void this.applyFilters();
  }

  private _refuse(reason: string): void {
    this._app.showNotification(reason, { type: 'error' });
  }
}
