import type { DAXELMobile } from '../app/DAXELMobile';
import { DMAvatar } from '../app/dialogs/DMAvatar';
import { newestCopy } from '../app/pages/pageCopies';
import type { PatientListProviderRecord, PatientRowRecord } from '../records/records';
import { monitoring } from '../start';
import { markup, onDoubleTap, pages, SidePanel } from '../ui';
import { AvailabilityChoice } from './AvailabilityChoice';
import { isIntroductionWanted } from './introduction';
import './DMNavPanel.css';
import { navMenu } from './navMenu';
import { TeamFilters } from './TeamFilters';

/**
 * Slides in over a main page: whether the user may be disturbed, the teams whose patients are listed, and the way to
 * the app's settings.
 */
export class DMNavPanel {
  private _panel: SidePanel | undefined;
  private _availability: AvailabilityChoice | undefined;
  private _teamFilters: TeamFilters | undefined;

  constructor(
    readonly parent: DAXELMobile,
    readonly parentPageType: 'PATIENT_LIST' | 'INBOX',
  ) {
    monitoring.setCustomAttribute('dm_component', 'DMNavPanel');
    parent.session.own(() => this._panel?.dispose());
  }

  /** Builds the panel, in a layer of its own over all pages. */
  render(): void {
    const { parent } = this;
    const { full_name, person_id } = parent.userPrefs;
    const element = markup`
      <div class="k7r-dm-nav-panel">
        <header>
          <button type="button" class="ui-icon-button" data-close aria-label="Close"><ui-icon name="back"></ui-icon></button>
          ${
            parent.hasInbox() &&
            markup`<button type="button" class="k7r-dm-nav-avatar" aria-label="Change your picture">
              <span><ui-icon name="person"></ui-icon><img alt="" data-media="/user/${person_id}/avatar"></span>
              <ui-icon name="edit"></ui-icon>
            </button>`
          }
          <h2>${full_name}</h2>
        </header>
      </div>`.toElement();
    parent._jqmEnhance(element);
    element.querySelector('.k7r-dm-nav-avatar')?.addEventListener('click', () => new DMAvatar(parent).open());

    if (parent.hasInbox()) {
      this._availability = new AvailabilityChoice(parent);
      element.append(this._availability.element);
    }
    if (this.parentPageType === 'PATIENT_LIST') {
      this._teamFilters = new TeamFilters(parent, this, () => this._openToNewUser());
      element.append(this._teamFilters.element);
    }
    element.append(markup`<h3>Other:</h3>`.toElement(), navMenu(parent));
    onDoubleTap(element, () => this.closePanel());

    this._panel?.dispose();
    this._panel = new SidePanel(element, {
      side: 'left',
      onOpened: () => {
        this._availability?.show();
        this._teamFilters?.opened();
      },
      onClosed: () => this._teamFilters?.closed(),
    });
    this._answerEvents();
    this._teamFilters?.load();
  }

  /** Few open that of the inbox: it is built for the first who does. */
  openPanel(): void {
    if (!this._panel) this.render();
    this._panel?.open();
  }

  closePanel(): void {
    this._panel?.close();
  }

  /** For a user who has not chosen any teams yet. */
  openPanelByPatientListOverlay(): void {
    if (!this.parent.userPrefs.nav_history?.length) this.openPanel();
  }

  /** Offers the roles of newly loaded patients as filters. */
  _refreshListContentRoleSelectors(
    patients: PatientRowRecord[],
    providers: PatientListProviderRecord[],
  ): void {
    this._teamFilters?.roles._refreshListContentRoleSelectors(patients, providers);
  }

  private _answerEvents(): void {
    const { parent, _teamFilters: teams } = this;
    const onAvailabilityStatusChanged = () => this._availability?.show();
    if (teams)
      parent.mediator.add('DMNavPanel', {
        onAvailabilityStatusChanged,
        onGetTeamSelections: () => teams.restore(),
        onPtListLoaded: () => teams.listLoaded(),
        // The user may have changed it elsewhere.
        onUserPrefsUpdated: () => {
          teams.prefsUpdated();
          const { availability_status = 'AVAILABLE' } = parent.userPrefs;
          parent.mediator.broadcast('AvailabilityStatusChanged', [availability_status]);
        },
      });
    else parent.mediator.add('DMNavPanel of the inbox', { onAvailabilityStatusChanged });
  }

  /** Users without teams have no patients to see: they choose first, unless an introduction comes before. */
  private _openToNewUser(): void {
    const { session, userPrefs } = this.parent;
    if (userPrefs.nav_history?.length || isIntroductionWanted('show_patient_list_overlay')) return;
    session.after(500, () => this._whenOnPage(() => this.openPanel()));
  }

  /** Another page, such as the question for a PIN, may be on screen now. */
  private _whenOnPage(act: () => void): void {
    const isOnPage = () => {
      const { jqPtListPage } = this.parent;
      return jqPtListPage !== null && pages.active === newestCopy(jqPtListPage);
    };
    if (isOnPage()) {
      act();
      return;
    }
    const stop = this.parent.session.own(
      pages.onChange(() => {
        if (!isOnPage()) return;
        stop();
        act();
      }),
    );
  }
}
