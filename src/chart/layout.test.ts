import { expect, test } from 'vitest';
import { entriesToShow, readLayout } from './layout';

const { compdef } = readLayout({
  compdef: [
    { header_title: 'Report', comp_class: 'k7r.daxel.QuickView' },
    { header_title: 'Code Word' },
    { header_title: 'Handoff', daxel_options: { element_type: 'HEADER', element_label: 'HO' } },
    { header_title: 'Diet' },
    { header_title: 'Clinical', daxel_options: { element_type: 'HEADER' } },
    { header_title: 'Labs' },
  ],
} as never);

test.each([
  ['', ['Report']],
  ['Handoff', ['Handoff', 'Diet']],
  ['HO', ['Handoff', 'Diet']],
  ['Clinical', ['Clinical', 'Labs']],
  ['component:code word', ['Code Word']],
  ['component:gone', ['Report']],
])('the choice "%s" shows %j', (choice, titles) => {
  expect(entriesToShow(compdef, choice).map(({ header_title }) => header_title)).toEqual(titles);
});
