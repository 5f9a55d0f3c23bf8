import { expect, test } from 'vitest';
import { show } from '../testing/showComponent';
import { signedInApp } from '../testing/signedInApp';
import { DMContactProviderItem } from './DMContactProviderItem';

test.each([
  ['Landline', { number: '555-0100', text: '' }, '555-0100'],
  ['Public Team Contacts', { number: '', text: 'Ward desk: 555-0100' }, '555-0100'],
  ['Public Team Contacts', { number: '', text: 'Desk of ward 5B' }, '5B'],
] as const)('%s, %o: wherever a line ends, %s stands whole in one', async (kind, details, whole) => {
  const { app } = await signedInApp();
  const card = { kind, name: '', show_pager_warning: false, ...details };
  const encounter = { person_id: 5101, encntr_id: 6101, full_name: '', last_name: '' };
  const { jqDom } = await show(
    new DMContactProviderItem(app, { card, encounter, many_devices: false, team_id: 31 }),
  );
  const texts = document.createTreeWalker(jqDom, NodeFilter.SHOW_TEXT);
  while (!texts.currentNode.nodeValue?.includes(whole)) if (!texts.nextNode()) throw new Error('No number');
  const number = document.createRange();
  const start = texts.currentNode.nodeValue.indexOf(whole);
  number.setStart(texts.currentNode, start);
  number.setEnd(texts.currentNode, start + whole.length);
  for (let width = 140; width < 300; width += 10) {
    jqDom.style.width = `${width}px`;
    expect(number.getClientRects(), `${width} pixels`).toHaveLength(1);
  }
});
