import type { DAXELMobile } from '../app/DAXELMobile';
import { inertWhile } from '../app/pages/inertWhile';
import { part } from '../app/pages/part';
import { isOn } from '../app/requests/reading';
import { isTooSoon, tellNotSaved } from '../chart/notSaved';
import type { DMHandoffPageComponent, PageComponentPlace } from '../chart/PageComponent';
import type { ComponentDefinition } from '../chart/resources';
import { tellDropped } from '../chart/tellDropped';
import { ComponentBase, type ComponentDefaults, loadingPageOf, watch } from '../framework';
import { DMHandoffBanner } from '../handoff/DMHandoffBanner';
import { type HandoffFieldRecord, identityOf, type RowIdentity, teamOf } from '../records/records';
import { closeToast, onActions } from '../ui';
import template from './PartDialog.html?raw';
import './PartDialog.css';

export interface RowDialogData extends RowIdentity {
  patient_name: string;
  /** What tells them from a namesake, as in the row. */
  patient_details: string;
  page_id: number;
  /** The row's task list element. */
  handoff_fields?: HandoffFieldRecord;
  is_member_team: boolean;
}

interface PartDialogData extends RowDialogData {
  /** There is something to save. */
  unsaved_changes: boolean;
  /** The part could not be loaded. */
  api_error: boolean;
  /** The user may write since then. */
  has_joined: boolean;
}

const defaults: ComponentDefaults<PartDialog> = {
  templates: { k7r_tpl_dm_part_dialog: template },
  uiBindings: {
    unsaved_changes: ['.k7r-jq-dm-part-dialog-footer'],
    api_error: ['.k7r-jq-dm-part-dialog-error'],
    has_joined: true,
  },
  data: { unsaved_changes: false, api_error: false, has_joined: false },
};

/** One part of a patient's chart, opened from the patient list to be changed there. */
export abstract class PartDialog extends ComponentBase<PartDialogData> {
  protected abstract readonly _title: string;
  protected readonly _hasBanner: boolean = true;

  private _part: DMHandoffPageComponent | undefined;
  private _isSaving = false;

  constructor(
    className: string,
    parent: DAXELMobile,
    data: RowDialogData,
    initList?: ComponentDefaults['initList'],
  ) {
    super(className, { ...defaults, initList }, parent, data);
    const onUserJoinTeam = () => {
      if (!this._isReadOnly()) return;
      this._data.is_member_team = true;
      this.data.has_joined = true;
    };
    parent.mediator.add(className, { onUserJoinTeam }, this);
  }

  protected abstract _createPart(place: Omit<PageComponentPlace, 'comp_def'>): DMHandoffPageComponent;
  /** After a save; the user may have left the dialog by then. */
  protected abstract _saved(): void;

  protected override _renderLoading(): HTMLElement {
    return loadingPageOf(this._data.patient_name);
  }

  protected override _render(parts?: readonly string[]): HTMLElement {
    const view = { ...this._data, title: this._title, has_banner: this._hasBanner };
    const element = this.renderTemplate('k7r_tpl_dm_part_dialog', view);
    this.fillSlot(element, 'handoff-banner', () => this._createBanner());
    this.fillSlot(element, 'handoff-part', () => this._watchedPart());
    if (!parts)
      onActions(element, {
        close: () => this.parent.closePage(this.jqDom),
        save: () => void this._save(),
        discard: () => this._part?.discard?.(),
        retry: () => this._retry(),
      });
    return element;
  }

  protected override _destroy(): void {
    const { parent, _title: title, _data: data } = this;
    if (!this._isSaving && data.unsaved_changes) tellDropped(parent, data.patient_name, `"${title}"`);
  }

  private _watchedPart(): DMHandoffPageComponent {
    const { page_id } = this._data;
    const place = { ...identityOf(this._data), page_id, is_read_only: this._isReadOnly() };
    const part = this._createPart(place);
    const follow = () => {
      const { unsaved_changes, api_error } = part._data;
      Object.assign(this.data, { unsaved_changes, api_error });
    };
    watch<object>(part.data, follow, part);
    this._part = part;
    return part;
  }

  private _createBanner(): DMHandoffBanner {
    const { person_id, encntr_id, patient_name: listed_name, is_member_team } = this._data;
    const team = teamOf(this._data, this.parent.mediator.broadcast('GetTeamInfo') ?? []);
    const team_info = team ? [team] : [];
    const whose = { person_id, encntr_id, listed_name };
    return new DMHandoffBanner(this.parent, { ...whose, is_member_team, team_info });
  }

  private async _save(): Promise<void> {
    if (isTooSoon()) return;
    const { parent } = this;
    closeToast(this); // it may tell of the try before
    this._isSaving = true;
    try {
      const fields = part(this.jqDom, 'main', HTMLElement);
      await parent.coverWhile(inertWhile(Promise.resolve(this._part?.save?.()), fields), this.jqDom);
      this._saved();
    } catch (reason) {
      tellNotSaved(this, [reason], this._data.patient_name);
      if (!this.signal.aborted) this._showUnseen();
    } finally {
      this._isSaving = false;
    }
  }

  /** What others have written where the user writes, too: the next save writes over it. */
  private _showUnseen(): void {
    this._part?.flush();
    this._part?.jqDom.querySelector('.k7r-dm-unseen')?.scrollIntoView({ block: 'center' });
  }

  private _retry(): void {
    if (this._data.unsaved_changes) {
      this.parent.showNotification('Please save or discard your changes first, and then try again.');
      return;
    }
    this.data.api_error = false;
    this.redraw('main');
  }

  protected _isReadOnly(): boolean {
    return isOn(this.parent.userPrefs.team_read_only_sec) && !this._data.is_member_team;
  }
}

/** An entry such as a site's layout has, for a part that is shown alone. */
export function partDefinition(definition: Partial<ComponentDefinition>): ComponentDefinition {
  const empty = { comp_class: '', header_title: '', comp_options: '{}', daxel_options: {} };
  return { ...empty, banner_ind: 0, related_elements: [], ...definition };
}
