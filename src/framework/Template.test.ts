import { expect, test } from 'vitest';
import { markup } from '../ui';
import { renderTemplate } from '.';
import { templateComponents } from './Template';

test('only Markup is markup in an unescaped slot', () => {
  const evil = '<img src=x onerror=alert(1)>';
  const element = renderTemplate(
    '<p title="{{evil}}">{{evil}}|{{{evil}}}|{{&evil}}|{{{safe}}}|{{{none}}}{{{left_out}}}</p>',
    {
      evil,
      safe: markup`<b>${evil}</b>`,
      left_out: false,
    },
  ).toElement();
  expect(element.querySelector('img')).toBeNull();
  expect(element.title).toBe(evil);
  expect(element.textContent).toBe(`${evil}|${evil}|${evil}|${evil}|`);
  expect(element.querySelector('b')?.textContent).toBe(evil);
});

test('the places for components are the tags that HTML does not know', () => {
  const template = `<div><ui-icon name="bell"></ui-icon><fishbone field="fishbone_cbc" component_id="7"></fishbone>
    {{#rows}}<intake-output-table></intake-output-table>{{/rows}}</div>`;
  expect(templateComponents(template)).toEqual([
    { tagName: 'FISHBONE', attributes: { field: 'fishbone_cbc', component_id: '7' } },
    { tagName: 'INTAKE-OUTPUT-TABLE', attributes: {} },
  ]);
});
