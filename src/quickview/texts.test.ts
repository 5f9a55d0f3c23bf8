import { expect, test } from 'vitest';
import { abbreviatePhrase } from './abbreviation';
import type { Attributes } from './attributes';
import { elementsNamed } from './elements';
import { element } from './sampleElements';
import { ageClasses, formatText } from './textFormat';
import { chooseText } from './textSelection';

const now = new Date('2024-07-25T10:00'); // a Thursday

function choose(attributes: Attributes, values: [date: string, value?: string][], own?: string) {
  const reply = { element: [element('O2', values, own ?? values[0]?.[1])] };
  return chooseText(elementsNamed(reply, ['O2']).get('O2'), attributes, now);
}

const today = (...values: (string | undefined)[]) =>
  values.map((value, index): [string, string?] => [`07/25/2024 0${9 - index}:00:00`, value]);

test.each([
  [{}, ['5', '6', '7'], '5'],
  [{ relation: 'prior' }, ['5', '6'], '6'],
  [{ relation: 'prior' }, ['5'], ''],
  [{ relation: 'prior' }, [], 'own'],
  [{ relation: 'count' }, [], 'own'],
  [{ relation: 'count' }, ['5', '6', '7'], '3'],
  [{ relation: 'count', count_limit: '2' }, ['5', '6', '7'], '2'],
  [{ relation: 'count', data_value: 'short_date' }, ['5'], ''],
  [{ relation: 'max' }, ['<2', '3', '3.0'], '3'],
  [{ relation: 'max' }, ['250', '>600', '180'], '>600'],
  [{ relation: 'max' }, ['600', '>600'], '>600'],
  [{ relation: 'max' }, ['<5', '3'], '3'],
  [{ relation: 'max' }, ['250', '≥600', '180'], '≥600'],
  [{ relation: 'max' }, ['900', '1 250'], '1 250'],
  [{ relation: 'max' }, ['250', '~600'], '~600'],
  [{ relation: 'max' }, ['low', 'high'], 'low'],
  [{ relation: 'min' }, ['3', '<2', '2'], '<2'],
  [{ relation: 'min' }, ['1 250', '900'], '900'],
  [{ relation: 'sum' }, ['1.5', '>2', 'abc'], '3.5'],
  [{ relation: 'sum' }, ['0.1', '0.2'], '0.3'],
  [{ relation: 'sum' }, ['held', '5'], '5'],
  [{ relation: 'sum' }, ['4 mg refused', '5 mg'], '5 mg + 4 mg refused'],
  [{ relation: 'sum' }, ['250', '1 250'], '1 250 + 250'],
  [{ relation: 'sum' }, ['250', '~1 250'], '~1 250 + 250'],
  [{ relation: 'sum' }, ['250', 'about 500'], 'about 500 + 250'],
  [{ relation: 'sum' }, ['500 mg', '1 g'], '1 g + 500 mg'],
  [{ relation: 'all' }, ['5', undefined, '7'], '7 &#8594; 5'],
  [{ relation: 'today' }, ['5'], '5'],
  [{ relation: 'yesterday' }, ['5'], ''],
  [{ relation: 'first' }, ['5', '6'], '5'],
  [{ relation: 'all', numeric: '1' }, ['12', 'pending', '<5'], '<5 &#8594; 12'],
  [{ relation: 'all', numeric: 'true' }, ['12', 'pending'], 'pending &#8594; 12'],
  [{ data_value: 'short_date_time' }, ['5'], '07/25 09:00'],
  [{ data_value: 'units' }, ['5'], 'mg'],
  [{ format: 'flat' }, ['a<br>b'], 'a; b'],
  [{ maxline: '1', cutoff: '…' }, ['a<br>b'], 'a<br>…'],
  [{ maxline: '2', startline: '2', cutoff: '…' }, ['a<br>b<br>c'], 'b<br>c'],
])('%o of %o is %s', (attributes, values, text) => {
  expect(choose(attributes, today(...values), values.length ? undefined : 'own').text).toBe(text);
});

test.each([
  [undefined, 0],
  ['24', 2],
  ['yesterday', 1],
  ['today', 0],
  ['Today', 3],
])('a time limit of %s leaves %d results of earlier days', (time_limit, count) => {
  const days: [string, string][] = [
    ['07/24/2024 08:00:00', '1'],
    ['07/23/2024 00:00:00', '1'],
    ['07/01/2024 00:00:00', '1'],
  ];
  expect(choose({ relation: 'count', time_limit }, days, '0').text).toBe(String(count));
});

test('an old value stands without a date; the kinds of a result belong to its value', () => {
  expect(choose({}, [['07/24/2024 08:00:00', '4']])).toEqual({
    text: '4',
    date: undefined,
    event_codes: [100],
  });
  expect(choose({}, today('4', '5')).event_codes).toEqual([100, 101]);
  expect(choose({ data_value: 'date' }, today('4')).event_codes).toBeUndefined();
  expect(choose({ relation: 'sum' }, today('4')).event_codes).toBeUndefined();
  expect(chooseText(undefined, {}, now)).toEqual({ text: '' });
});

const order = '03/14/2024 08:00, Aspirin, 03/14/2024 08:00 PO';
test.each([
  ['', { before: 'K: ', newline: 'after', bullet: 'true' }, 'K: <br>'],
  ['abcdefghijklmno<br>xyz', { fitrows: '2', fitcols: '10' }, 'abcdefghijklmno…<br>'],
  ['abcdefghijklmnopqrstuvwxy', { fitrows: '1', fitcols: '10' }, 'abcdefghij…<br>'],
  ['Heparin 1250 units', { fitrows: '1', fitcols: '10' }, 'Heparin …<br>'],
  ['Heparin 25 000 units', { fitrows: '1', fitcols: '10' }, 'Heparin …<br>'],
  ['pH 7.36', { fitrows: '1', fitcols: '7' }, 'pH 7.36<br>'],
  [order, { format_order: 'No' }, order],
  [order, { format_order: 'yes' }, '03/14/2024 08:00 Aspirin,  PO'],
  ['03/14/2024 08:00, KCl, 20 mEq', { format_order: '1' }, '03/14/2024 08:00 KCl, 20 mEq'],
  ['a<br>b<br>', { bullet: 'TRUE' }, '&bull; a<br>&bull; b'],
  ['a<br><b>b</b>', { bullet: '- ' }, '- a<br><b>b</b>'],
  ['a<br>b', { prefix: '$& ', suffix: ' mg' }, '$& a mg<br>$& b mg'],
  ['a<br><b>b</b>', { suffix: '!' }, 'a<br><b>b</b>!'],
  ['07/25/2024 09:00:00', { data_format: 'date', display_format: 'YYYY' }, '2024'],
  ['2024-07-25T09:00', { data_format: 'date', display_format: 'MM/DD' }, '07/25'],
  ['Postponed 2', { data_format: 'DATE', display_format: 'YYYY' }, 'Postponed 2'],
  ['a.b.c', { display_replace_regexp: '.', display_replace_with: '$1' }, 'a$1b.c'],
  ['abcdef', { display_trim_length: '3' }, 'def'],
  ['abcdef', { display_trim_length: 'x', display_length: '3' }, 'abc'],
  ['12.9 mg', { display_length: '2' }, '12.9 mg'],
  ['5551234567', { display_trim_length: '6' }, '4567'],
  ['12.9 mg', { display_length: '4' }, '12.9'],
  ['Na 131', { display_trim_length: '4' }, '131'],
  ['Warfarin 1/2 tab', { display_length: '10' }, 'Warfarin …'],
  ['07/25/2024 09:00:00', { display_length: '5' }, '07/25'],
  ['Wean<br>at noon', { display_length: '6' }, 'Wean…'],
  ['Wean <b>now</b>', { fitrows: '1', fitcols: '13' }, 'Wean <b>now…<br>'],
  ['a', { newline: 'before', before: '1', after: '2' }, '1<br>a2'],
])('%s with %o is %s', (text, attributes, formatted) => {
  expect(formatText(text, attributes)).toBe(formatted);
});

test.each([
  [{}, 24, 'bold'],
  [{}, -1, 'italic gray'],
  [{ format_recent_date: '24|bold,asterisk,Bold' }, 30, 'bold asterisk'],
  [{ format_recent_date: '24|bold,asterisk' }, 2, ''],
  [{ format_old_date: 'yesterday|gray' }, 2, 'bold gray'],
  [{ format_recent_date: 'today' }, 2, ''],
])('%o styles a result %d hours old as "%s"', (attributes, hours, classes) => {
  const date = new Date(now.getTime() - hours * 3_600_000);
  expect(ageClasses(date, attributes, now).join(' ')).toBe(classes);
});

test.each([
  ['Estimated Blood Loss', 'true', 'Est Bld Loss'],
  ['Acetaminophen', 'true', 'Acetaminoph.'],
  ['Normal Saline Infusion', 'yes', 'Norm. Sali. Infu.'],
  ['Percutaneous Nephrostomy', 'yes', 'Perc. Nephr.'],
  ['Chest Tube Output Amount', 'IO', 'Chst Tube '],
  ['Chest Tube Output Amount', 'io', 'Chst Tube Out. Amo.'],
  ['Output', 'TLD', 'Output'],
  ['Heparin 25000 units/250 mL', 'yes', 'Hep. 25000 units/250 mL'],
  ['Sodium Chloride 0.45%', 'IO', 'Sodi. Chlo. 0.45%'],
  ['Norepinephrine 5 mcg/kg/min', 'yes', 'Nore. 5 mcg/kg/min'],
  ['Potassium Chloride 20 milliequivalents', 'yes', 'Pot. Chl. 20 milliequivalents'],
  ['Sodium Chloride<br>Potassium Chloride 20 mEq', 'yes', 'Sod. Chl.<br>Pot. Chl. 20 mEq'],
  ['Insulin&nbsp;lispro', 'yes', 'Insulin&nbsp;lispro'],
  ['2 L/min via Nasal Cannula', 'O2DELIVERY', 'NC'],
  ['O2: 2L Nasal Cannula', 'O2DELIVERY', 'O2:NC'],
  ['2.5 L/min Nasal Cannula', 'O2DELIVERY', 'NC'],
  ['CPAP 7.5 cmH2O 40%', 'O2DELIVERY', 'CPAP'],
  ['Room Air, Nasal Cannula', 'O2DELIVERY', 'RA, NC'],
  ['CPAP 10 via mask, FiO2 40%', 'O2DELIVERY', 'CPAP, FiO2 40%'],
  ['Tracheostomy collar 28%', 'O2DELIVERY', 'TC 28%'],
  ['Heated High Flow Nasal Cannula 40 L', 'O2DELIVERY', 'Hea. HF-. 40 L'],
  ['High-flow nasal cannula 40 L/min', 'O2DELIVERY', 'HF-NC 40 L/min'],
  ['Highflow nasal cannula', 'O2DELIVERY', 'HF-NC'],
  ['Hi-flow heated nasal cannula', 'O2DELIVERY', 'HF-NC'],
  ['High flow oxygen via nasal cannula', 'O2DELIVERY', 'HF-NC'],
  ['High flow oxygen 40 L/min via nasal cannula', 'O2DELIVERY', 'HF-NC'],
  ['Endotracheal tube', 'O2DELIVERY', 'Endot. tube'],
  ['Orotracheal, trach 40%', 'O2DELIVERY', 'Orot. TC 40%'],
  ['CPAP refused', 'O2DELIVERY', 'CPAP refused'],
  ['CPAP on hold', 'O2DELIVERY', 'CPAP on hold'],
  ["BiPAP D/C'd", 'O2DELIVERY', "BiPAP D/C'd"],
  ["CPAP DC'd", 'O2DELIVERY', "CPAP DC'd"],
  ['Off ventilator', 'O2DELIVERY', 'Off Vent'],
  ['Extubated from ventilator', 'O2DELIVERY', 'Extu. from Vent'],
  ['Unable to tolerate CPAP', 'O2DELIVERY', 'Una. to Tol. CPAP'],
  ['CPAP weaned to room air', 'O2DELIVERY', 'CPAP Wea. to RA'],
  ['CPAP weaned to nasal cannula', 'O2DELIVERY', 'CPAP Wea. to NC'],
  ['Room air, BiPAP PRN', 'O2DELIVERY', 'RA, BiPAP PRN'],
])('%s, as a text of the kind %s, is shortened to %s', (text, kind, short) => {
  expect(abbreviatePhrase(text, kind)).toBe(short);
});
