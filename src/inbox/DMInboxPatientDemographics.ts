import dayjs from 'dayjs';
import type { DAXELMobile } from '../app/DAXELMobile';
import { textOf } from '../app/requests/reading';
import { type ItemPatient, nameOf } from '../inboxitems/items';
import { type Markup, markup } from '../ui';

const ownTemplates = new Set(['notify', 'documents', 'orders', 'results', 'messages']);

/** Says in one or two lines who a patient is: what, and in which order, each site chooses for each folder. One serves all rows. */
export class DMInboxPatientDemographics {
  private readonly _lines: [first: string[], second: string[]];

  constructor(
    private readonly _parent: DAXELMobile,
    folder: string,
  ) {
    const { config } = _parent;
    const templateOf = (name: string, row: number) =>
      textOf(Reflect.get(config, `const_mobile_inbox_${name}_template_row_${row}`));
    const own = ownTemplates.has(folder) ? folder : 'default';
    const choose = (row: number) => templateOf(own, row) || templateOf('default', row);
    this._lines = [readTokens(choose(1) || 'Name, Gender, Age, Room, Unit'), readTokens(choose(2))];
  }

  write(patient: ItemPatient): Markup {
    const [first, second] = this._lines;
    const { encntr_type, admit_dt_tm, disch_dt_tm, encntr_id } = patient;
    const hasVisit = encntr_type || admit_dt_tm || disch_dt_tm || encntr_id > 0;
    const below = hasVisit ? this._buildCustomTemplate(second, patient) : [];
    return markup`${this._buildCustomTemplate(first, patient)}${below.length > 0 && markup`<span class="k7r-dm-inbox-second-line">${below}</span>`}`;
  }

  /** What follows a name stays together where there is room. */
  private _buildCustomTemplate(tokens: readonly string[], patient: ItemPatient): Markup[] {
    const pieces: (Markup | string[])[] = [];
    for (const token of tokens) {
      const fact = this._factOf(token, patient);
      const last = pieces.at(-1);
      if (token === 'name' || token === 'patientname') pieces.push(markup`<b>${nameOf(patient)}</b> `);
      else if (fact && Array.isArray(last)) last.push(fact);
      else if (fact) pieces.push([fact]);
    }
    return pieces.map(piece =>
      Array.isArray(piece) ? markup`<span class="k7r-dm-inbox-facts">${piece.join(' ')}</span> ` : piece,
    );
  }

  private _factOf(token: string, patient: ItemPatient): string {
    const labelled = (label: string, text: string) => text && `${label}: ${text}`;
    switch (token) {
      case 'gender':
        return patient.gender.charAt(0);
      case 'age':
        return shortAge(patient.age);
      case 'room':
        return patient.room;
      case 'unit':
        return patient.unit;
      case 'enc_type':
        return patient.encntr_type;
      case 'admit':
        return labelled('AD', this._dayOf(patient.admit_dt_tm));
      case 'disch':
        return labelled('DISCH', this._dayOf(patient.disch_dt_tm ?? ''));
      case 'fin':
        return labelled('FIN', patient.encntr_id > 0 ? String(patient.encntr_id) : '');
      default:
        return '';
    }
  }

  /** Month and day in the site's order; nothing for what is no date of its year. */
  private _dayOf(text: string): string {
    const [, month = '', day = '', year = dayjs().year()] =
      /^\D*(\d\d?)\D+(\d\d?)(?:\D+(\d{4}))?(?!\d)/.exec(text) ?? [];
    const date = new Date(Number(year), Number(month) - 1, Number(day));
    if (!month || date.getMonth() !== Number(month) - 1) return '';
    const written = dayjs(date).format('MM/DD/YYYY');
    return this._parent.daxelMobileUtilities._parseAndFormatDateContent(written).slice(0, 5);
  }
}

/** A site may write "Room,PatientName" as well as "Room, Patient Name": no row may lack its patient for a blank. */
function readTokens(template: string): string[] {
  return template ? template.split(',').map(token => token.replace(/\s/g, '').toLowerCase()) : [];
}

/** "45 Years" and "45y" are "45Y". */
function shortAge(age: string): string {
  return age
    .toLowerCase()
    .replace(/ (years|months|days)|(?<=\d)[ymd]$/, unit => unit.trim().charAt(0).toUpperCase());
}
