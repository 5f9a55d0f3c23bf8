import { expect, test } from 'vitest';
import { readDemographics } from '../records/demographics';
import { codeStatusOf } from './codeStatus';

const order = (order_as: string, order_detail: string, dnar = 0) => ({ order_as, order_detail, dnar });
const full = order('Full Code', 'Full Code, Start: 05/03/24');
const dnar = order('DNAR', 'DNAR, Start: 05/04/24', 1);

test.for([
  ['no order', [], undefined],
  ['one', [full], { order: 'FULL CODE', details: 'Start: 05/03/24', isDnar: false }],
  ['no resuscitation', [dnar], { order: 'DNAR', details: 'Start: 05/04/24', isDnar: true }],
  [
    'a detail that leaves out what the order says',
    [order('DNAR comfort care', 'See note, Start: 05/04/24', 1)],
    { order: 'DNAR COMFORT CARE', details: 'See note, Start: 05/04/24', isDnar: true },
  ],
  [
    'a wish in the place of the order',
    [order('DNR', 'Per family wishes, Start: 05/04/24', 1)],
    { order: 'DNR', details: 'Per family wishes, Start: 05/04/24', isDnar: true },
  ],
  [
    'a wish in the place of an order that is no DNR',
    [order('Comfort Measures Only', 'Per family wishes, Start: 05/04/24')],
    { order: 'COMFORT MEASURES ONLY', details: 'Per family wishes, Start: 05/04/24', isDnar: false },
  ],
  [
    'a detail that speaks of a DNR where none is ordered',
    [order('Full Code', 'Family has declined DNR, Start: 05/04/24')],
    { order: 'FULL CODE', details: 'Family has declined DNR, Start: 05/04/24', isDnar: false },
  ],
  [
    'a DNR whose detail speaks of full treatment',
    [order('DNR', 'Full treatment of pain, Start: 05/04/24', 1)],
    { order: 'DNR', details: 'Full treatment of pain, Start: 05/04/24', isDnar: true },
  ],
  [
    'a DNAR whose detail speaks of full treatment',
    [order('DNAR', 'Full medical treatment, Start: 05/04/24', 1)],
    { order: 'DNAR', details: 'Full medical treatment, Start: 05/04/24', isDnar: true },
  ],
  [
    'a detail that overrules the name',
    [order('Full Code', 'DNAR, Start: 05/04/24', 1)],
    { order: 'DNAR', details: 'Start: 05/04/24', isDnar: true },
  ],
  [
    'a name that leaves the choice to the detail',
    [order('Full Code or DNR', 'DNR, Start: 05/04/24', 1)],
    { order: 'DNR', details: 'Start: 05/04/24', isDnar: true },
  ],
  [
    'full treatment that is ordered where a DNR is asked for',
    [order('DNR Status', 'Full Code, Start: 05/03/24')],
    { order: 'FULL CODE', details: 'Start: 05/03/24', isDnar: false },
  ],
  [
    'a DNR that is ordered where full treatment is asked for',
    [order('Full or Limited Code', 'DNR, Start: 05/04/24', 1)],
    { order: 'DNR', details: 'Start: 05/04/24', isDnar: true },
  ],
  [
    'a DNR without a mark, whose detail speaks of full treatment',
    [order('DNR', 'Full medical treatment, Start: 05/04/24')],
    { order: 'DNR', details: 'Full medical treatment, Start: 05/04/24', isDnar: false },
  ],
  [
    'a DNAR that was only discussed',
    [order('Full Code', 'DNAR discussed with family, Start: 05/04/24')],
    { order: 'FULL CODE', details: 'DNAR discussed with family, Start: 05/04/24', isDnar: false },
  ],
  [
    'a DNAR in words, without a mark',
    [order('Full Code', 'Do Not Attempt Resuscitation, Start: 05/04/24')],
    { order: 'DO NOT ATTEMPT RESUSCITATION', details: 'Start: 05/04/24', isDnar: false },
  ],
  [
    'another name for a DNR',
    [order('DNACPR', 'Full ward care, Start: 05/04/24', 1)],
    { order: 'DNACPR', details: 'Full ward care, Start: 05/04/24', isDnar: true },
  ],
  [
    'a DNR without a mark, whose detail limits more than that',
    [order('Do Not Resuscitate', 'Do not intubate, Start: 05/04/24')],
    { order: 'DO NOT RESUSCITATE', details: 'Do not intubate, Start: 05/04/24', isDnar: false },
  ],
  [
    'a DNR without a mark that rests for an operation',
    [order('DNR', 'Full Code in OR, Start: 05/04/24')],
    { order: 'DNR', details: 'Full Code in OR, Start: 05/04/24', isDnar: false },
  ],
  [
    'a DNAR and more, without a mark',
    [order('Full Code', 'DNAR/DNI, Start: 05/04/24')],
    { order: 'DNAR/DNI', details: 'Start: 05/04/24', isDnar: false },
  ],
  [
    'a DNR without a mark where less is asked for',
    [order('Limited Code', 'DNR, Start: 05/04/24')],
    { order: 'DNR', details: 'Start: 05/04/24', isDnar: false },
  ],
  [
    'a limit that a DNR does not include',
    [order('Do Not Intubate', 'DNR, Start: 05/04/24')],
    { order: 'DO NOT INTUBATE', details: 'DNR, Start: 05/04/24', isDnar: false },
  ],
  [
    'full treatment, in short, where a DNR is asked for',
    [order('DNR Status', 'Full Resus, Start: 05/03/24')],
    { order: 'FULL RESUS', details: 'Start: 05/03/24', isDnar: false },
  ],
  [
    'full treatment, and who has confirmed it, where a DNR is asked for',
    [order('DNR Status', 'Full Code, confirmed with family, Start: 05/03/24')],
    { order: 'FULL CODE, CONFIRMED WITH FAMILY', details: 'Start: 05/03/24', isDnar: false },
  ],
  ['no date', [order('Full Code', '')], { order: 'FULL CODE', details: '', isDnar: false }],
  ['the same twice', [dnar, dnar], { order: 'Mulitple orders!', details: 'DNAR', isDnar: true }],
  [
    'the same in other words',
    [order('DNR', 'DNAR, Start: 05/03/24', 1), dnar],
    { order: 'Mulitple orders!', details: 'DNAR', isDnar: true },
  ],
  [
    'orders that contradict each other are never shown as one to let die',
    [dnar, full],
    { order: 'Mulitple orders!', details: 'See chart...', isDnar: false },
  ],
] as const)('code status: %s', ([, orders, shown]) => {
  expect(codeStatusOf(orders)).toEqual(shown);
});

test('what the hospital has left unfilled at the end of its list is no other order', () => {
  const { code_status } = readDemographics({ code_status: [dnar, order('', ''), order(' ', ' ')] });
  expect(codeStatusOf(code_status)).toMatchObject({ order: 'DNAR', isDnar: true });
});
