import type { DAXELMobile } from '../app/DAXELMobile';
import { screenClass } from '../start';
import { closeToast, type Markup, markup } from '../ui';
import './DMProviderHandoff.css';
import type { DMProviderSearch } from '../providers/DMProviderSearch';
import type { OfferedProvider } from '../providers/providerDirectory';
import { type PatientRowRecord, rowKey, teamName } from '../records/records';
import { selectedRows } from './selection';
import { type SignOutRole, type SignoutType, signOutRoles } from './signOutRoles';

const reasons: Record<SignoutType, string> = {
  simple: '',
  shift: 'Signs out by shift',
  schedule: 'Follows an external schedule',
  mixed: 'Conflicting sign-out methods',
  '': 'Not configured for sign-out',
};

/**
 * Signs the selected patients out to a colleague: the user chooses one of their roles, then who takes it over.
 * The list does the rest. Each sign-out has an object of its own.
 */
export class DMProviderHandoff {
  jqSelectRole: HTMLElement | null = null;
  selectedRole: SignOutRole | null = null;
  selectedProvider: OfferedProvider | null = null;
  readonly providerSearch: DMProviderSearch;
  readonly jqProviderSearch: HTMLElement;

  /** The recent providers are asked for at once, so that they are there when a role is chosen. */
  constructor(
    readonly parent: DAXELMobile,
    readonly jqPtListPage: HTMLElement,
  ) {
    const ProviderSearch = screenClass('DMProviderSearch');
    this.providerSearch = new ProviderSearch(parent, provider => this._openSelectPatients(provider));
    this.jqProviderSearch = this.providerSearch.render();
  }

  /** The page that asks for the role. */
  render(): HTMLElement {
    const patients = this._selectedPatients();
    const roles = signOutRoles(patients);
    const page = markup`
      <div class="ui-page">
        <header class="ui-header">
          <button type="button" class="ui-icon-button" aria-label="Back"><ui-icon name="back"></ui-icon></button>
          <h1>Select Role</h1>
        </header>
        <main class="ui-content">
          ${
            roles.length > 0
              ? markup`
                <h2>Which role are you signing out?</h2>
                ${patientsNamed(patients)}
                <ul class="ui-list k7r-dm-signout-roles">${roles.map(role => roleRow(role, patients.length))}</ul>`
              : markup`
                <h2>Unable to sign-out a provider.</h2>
                <p>This provider doesn't have any role to sign-out</p>`
          }
        </main>
      </div>`.toElement();
    page.querySelector('header > button')?.addEventListener('click', () => this.parent.goBack());
    for (const [index, row] of page.querySelectorAll('.k7r-dm-signout-roles button').entries())
      row.addEventListener('click', () => this._choose(roles[index]));
    this.jqSelectRole = page;
    return page;
  }

  /** For when the user goes back from the page that asks for the role. */
  end(): void {
    this.parent.mediator.broadcast('CloseProviderSignout');
    this.providerSearch.destroy();
  }

  private _choose(role: SignOutRole | undefined): void {
    if (role?.signoutType !== 'simple') {
      this.parent.showNotification(
        markup`<p><b><big>Unable to sign-out of this role.</big></b></p><p>${role?.signoutMessage}</p>`,
        { type: 'error', timeout: 10_000 }, // the way out stands at its end
      );
      return;
    }
    closeToast(); // it may speak of another role
    this.selectedRole = { ...role };
    this._openSelectProviderPage();
  }

  _openSelectProviderPage(): void {
    if (!this.selectedRole) return;
    const { role_name, patients } = this.selectedRole;
    this.providerSearch.setUserPrompt(
      `Who is the new ${role_name.toLowerCase()}?`,
      this.selectedProvider ? selectFirst : patientsNamed(patients),
    );
    this.parent.openPage(this.jqProviderSearch, null, false);
  }

  /** Hands over at once: nothing can change the selection between this tap and the sign-out. */
  _openSelectPatients(provider: OfferedProvider): void {
    const { parent, selectedRole } = this;
    if (!selectedRole) return;
    const page = parent.jqPtListPage ?? this.jqPtListPage;
    parent.openPage(page, () => parent.mediator.broadcast('CloseProviderSignout'), false);
    if (this._hasLostPatients(selectedRole.patients)) {
      parent.showNotification('The selection has changed. Please check it, then sign out again.', {
        type: 'error',
      });
      return;
    }
    this.selectedProvider = provider;
    parent.mediator.broadcast('HandoffSelectedPatients', [selectedRole, provider]);

    // The user can still come back to the two pages, but not for the same patients.
    this.providerSearch.data.prompt_details = selectFirst;
    this.jqSelectRole?.querySelector('.k7r-dm-signout-patients')?.replaceWith(selectFirst.toFragment());
  }

  /** Whether some of those whom the user has read about are no longer selected: a search can still hide them. */
  private _hasLostPatients(patients: readonly PatientRowRecord[]): boolean {
    const selected = new Set(this._selectedPatients().map(rowKey));
    return selected.size > 0 && !patients.every(row => selected.has(rowKey(row)));
  }

  private _selectedPatients(): PatientRowRecord[] {
    return selectedRows(this.parent.mediator.broadcast('GetPatientList') ?? []);
  }
}

const selectFirst = markup`<p class="ui-note">To sign out patients, select them in the patient list first.</p>`;

/** Who is signed out: a few by name at once, more of them when their number is tapped. */
function patientsNamed(patients: readonly PatientRowRecord[]): Markup {
  const count = patients.length === 1 ? '1 patient' : `${patients.length} patients`;
  return markup`
    <details class="ui-collapsible k7r-dm-signout-patients" ${patients.length <= 5 && markup`open`}>
      <summary>For ${count}</summary>
      <ul>${patients.map(
        row =>
          markup`<li><b>${row.patient_name}</b> <small class="ui-soft">${row.mrn}, ${teamName(row)}</small></li>`,
      )}</ul>
    </details>`;
}

function roleRow({ role_name, signoutType, patients }: SignOutRole, selected: number): Markup {
  const isSimple = signoutType === 'simple';
  const note = isSimple && patients.length < selected ? `${patients.length} of ${selected} patients` : '';
  return markup`
    <li>
      <button type="button" class="ui-row ${!isSimple && 'k7r-jq-dm-signout-disabled ui-disabled'}">
        <span>${role_name}<small class="ui-soft">${note || reasons[signoutType]}</small></span>
        <ui-icon name="${isSimple ? 'next' : 'lock'}"></ui-icon>
      </button>
    </li>`;
}
