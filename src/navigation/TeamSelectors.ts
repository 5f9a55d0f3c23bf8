import type { DAXELMobile } from '../app/DAXELMobile';
import { savedNavFilter } from '../app/navFilter';
import type { Failure } from '../app/Reports';
import { offerRetry } from '../app/requests/insist';
import { type LevelName, TeamCascade } from '../teams/TeamCascade';

interface TeamSelectorsSettings {
  /** There is something to choose from now. */
  onFirstLoaded(): void;
  /** What is chosen, or offered, has changed. */
  onChanged(): void;
  /** A list that had covered the panel has closed. */
  onPageClosed(): void;
}

/** What a failure calls each list. */
const listNames: Record<LevelName, string> = {
  facility: 'facility list',
  service: 'service list',
  team: 'teams list',
  subteam: 'subteams list',
};

/** The panel's lists, from which the user chooses whose patients they see. */
export class TeamSelectors {
  readonly lists: TeamCascade;
  private _hasLoaded = false;

  constructor(
    private readonly _app: DAXELMobile,
    private readonly _settings: TeamSelectorsSettings,
  ) {
    this.lists = new TeamCascade(_app, {
      onChanged: _settings.onChanged,
      onPageClosed: _settings.onPageClosed,
      onListFailed: (failure, level) =>
        _app.reportFailure(failure, {
          component: 'DMNavPanel',
          method: '_load',
          errorType: 'AJAX_FAILED',
          action: `retrieve ${listNames[level]}`,
        }),
      onFailed: failure => {
        _app.reportFailure(failure, { component: 'DMNavPanel', method: '_renderSelectors' });
        // Once there has been something to choose from, the panel tries again when it opens.
        if (!this._hasLoaded) void this._offerRetry(failure);
      },
    });
    this.lists.element.className = 'k7r-dm-nav-levels';
  }

  /** Loads all lists for the choice that was saved. */
  _renderSelectors(): void {
    this.lists.retry = () => this._renderSelectors();
    this.lists.show(savedNavFilter(this._app.userPrefs), () => {
      if (this._hasLoaded) return;
      this._hasLoaded = true;
      this._settings.onFirstLoaded();
      this._app.mediator.broadcast('NavPanelReload', [false]);
    });
  }

  private async _offerRetry(failure: Failure): Promise<void> {
    const wantsRetry = await offerRetry(this._app, failure, {
      orLogOut: true,
      error_title: 'Unable to load the Navigation Panel.',
      error_description:
        'Failed to retrieve team configuration data. Check your internet connection and try again.',
    });
    // Who goes back from another failure works on with the list; the panel tries again when it opens.
    this._app.mediator.broadcast('NavPanelReload', [wantsRetry]);
    if (wantsRetry) this._renderSelectors();
  }
}
