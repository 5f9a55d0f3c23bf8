import dayjs from 'dayjs';
import { offerSubscription } from '../alerts/offerSubscription';
import type { DAXELMobile } from '../app/DAXELMobile';
import { onNewDay } from '../chart/onNewDay';
import type { PageComponentData, PageComponentPlace } from '../chart/PageComponent';
import { type ComponentDefaults, type ComponentOptions, opaque } from '../framework';
import { startOfDay } from '../records/dates';
import { type Markup, ownMarkup } from '../ui';
import bloodCountSkeleton from './bloodCountSkeleton.svg?raw';
import chemistrySkeleton from './chemistrySkeleton.svg?raw';
import './DMHandoffFishboneComponent.css';
import { ChartDisplay } from '../chart/ChartDisplay';
import { clinicalEventRequest } from './clinicalEventRequest';
import { type ClinicalEvent, readClinicalEvents } from './clinicalEvents';
import { readOptions } from './componentOptions';
import template from './DMHandoffFishboneComponent.html?raw';
import { batteryDate, type FishboneValue, fishboneValues } from './fishbone';
import { withNormalcy } from './normalcyMark';

const fishboneOptions = {
  eventSet: '',
  specialFlowsheet: 'CBCCHEM7',
  showEmpty: 'NO',
  translateBlob: 'NO',
  lookBackType: 'H',
  lookBackValue: 48 as number | string,
  filterDAXELFishbone: '',
  filterDAXELRptCE: '',
  filterEventSet: '',
  sortOrder: 'SEQ',
  show_yesterday: true,
  show_chem7: true,
  show_chem10: false,
  show_cbc: true,
};

interface FishboneData extends PageComponentData {
  data_element: { events: ClinicalEvent[] };
}

const defaults: ComponentDefaults<DMHandoffFishboneComponent> = {
  templates: { k7r_tpl_dm_handoff_fishbone_diagram: template },
  data: { data_element: { events: [] } },
};

/** The places of each diagram, by the names that the server gives them. */
const chemistry = {
  chem_na: 'Na',
  chem_k: 'K',
  chem_cl: 'Cl',
  chem_co2: 'CO2',
  chem_bun: 'BUN',
  chem_creatinine: 'Creatinine',
  chem_glucoselevel: 'Glucose',
};
const minerals = { chem_ca: 'Ca', chem_mg: 'Mg', chem_phosphate: 'Phosphate' };
const bloodCount = { cbc_wbc: 'WBC', cbc_hb: 'Hb', cbc_hct: 'Hct', cbc_plt: 'Platelets' };

/** Today's and yesterday's chemistry and blood count, in the skeletons that laboratories draw. */
export class DMHandoffFishboneComponent extends ChartDisplay<FishboneData> {
  readonly combined_options = readOptions(fishboneOptions, this._data.comp_def);

  constructor(parent: DAXELMobile, data: PageComponentPlace, options?: ComponentOptions) {
    super('DMHandoffFishboneComponent', defaults, parent, data, options);
    this.init();
  }

  /** Who works at night must not take yesterday's values for today's. */
  protected override _init(): void {
    onNewDay(this, () => this.reloadComponent());
  }

  /** Draws it again for the day that it is now. */
  reloadComponent(): void {
    this.redraw();
  }

  protected override async _fetch(): Promise<void> {
    const request = this._getParametersInputGet();
    const reply = await this._load('_fetchInputData', '/pt_data/clinical_event/get', request);
    this.data.data_element = opaque({ events: readClinicalEvents(reply?.events) });
  }

  _getParametersInputGet() {
    const today = startOfDay(new Date());
    return clinicalEventRequest(this._data, {
      ...this.combined_options,
      encntrSpecific: 'NO',
      dateStart: dayjs(startOfDay(today, -1)).format('DD-MMM-YYYY 00:00:00'),
      dateEnd: dayjs(today).format('DD-MMM-YYYY 23:59:59'),
    });
  }

  protected override _render(): HTMLElement {
    const element = this.renderTemplate('k7r_tpl_dm_handoff_fishbone_diagram', this._buildDataOptionsTpl());
    offerSubscription(this.parent, element, this._data);
    return element;
  }

  _buildDataOptionsTpl() {
    const { comp_def } = this._data;
    const { show_yesterday } = this.combined_options;
    const today = startOfDay(new Date());
    const days = [
      { title: 'Today:', diagrams: this._diagrams(today) },
      ...(show_yesterday ? [{ title: 'Yesterday:', diagrams: this._diagrams(startOfDay(today, -1)) }] : []),
    ];
    return { header_title: comp_def.header_title, days };
  }

  private _diagrams(day: Date) {
    const { events } = this._data.data_element;
    const { show_chem7, show_chem10, show_cbc } = this.combined_options;
    const hasChemistry = show_chem7 || show_chem10;
    const batteries = [show_cbc && 'CBC', hasChemistry && 'CHEM7', show_chem10 && 'CHEM10'].filter(
      it => it !== false,
    );
    const values = fishboneValues(events, batteries, day);
    const date = (battery: string) => this._localDates(batteryDate(events, battery, day));
    return [
      hasChemistry && {
        kind: show_chem10 ? 'chem10' : 'chem7',
        label: 'Chemistry',
        skeleton: ownMarkup(chemistrySkeleton),
        places: placesOf(show_chem10 ? { ...chemistry, ...minerals } : chemistry, values),
        date: date('CHEM7'),
      },
      show_cbc && {
        kind: 'cbc',
        label: 'Complete blood count',
        skeleton: ownMarkup(bloodCountSkeleton),
        places: placesOf(bloodCount, values),
        date: date('CBC'),
      },
    ].filter(Boolean);
  }
}

/** Those that have a value. */
function placesOf(labels: Record<string, string>, values: ReadonlyMap<string, FishboneValue>) {
  return Object.entries(labels).flatMap(
    ([place, label]): { place: string; label: string; value: Markup }[] => {
      const found = values.get(place);
      return found ? [{ ...found, place, label, value: withNormalcy(found.text, found.look) }] : [];
    },
  );
}
