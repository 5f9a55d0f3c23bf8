import { expect, test } from 'vitest';
import { DAXELMobile } from '../app/DAXELMobile';
import { markup } from '../ui';
import { readReminder } from './records';
import { isValidTemplate, relabel, transformTemplate } from './richContent';

const app = new DAXELMobile('http://localhost', '4.10.0', '', '');
const critical = { reminder_class: 'CRITICAL_RESULT' };

function show(template: string, reminder: object = {}): HTMLElement {
  const content = document.createElement('div');
  const { body, footer } = transformTemplate(app, template, readReminder(reminder));
  content.append(body.toFragment());
  if (footer) content.append(markup`<footer>${footer}</footer>`.toFragment());
  return content;
}

test.each([
  ['as browsers write it', '<div class="rcs_header">K &amp; Na</div><br>', true],
  ['with a JSON text in single quotes', `<button rcs_order_details='{"units":2}'>Order</button>`, true],
  ['with a value below a limit', '<p rcs_flowsheet_last_value="<5">K &lt;5</p>', true],
  ['with that value escaped', '<p rcs_flowsheet_last_value="&lt;5">K &lt;5</p>', true],
  ['with a script, which is not shown', '<p>K</p><script>x()</script>', true],
  ['with a bare ampersand', '<p>K & Na</p>', false],
  ['with single quotes', "<p class='rcs_label'>K</p>", false],
  ['with a closed void element', '<p>K<br/></p>', false],
  ['with a field that must be filled', '<input required="">', false],
])('a template %s is shown: %s', (_how, template, isValid) => {
  expect(isValidTemplate(template)).toBe(isValid);
});

const hostile =
  '<img src=x onerror=hack()><script>hack()</script><button rcs_action=forward data-action=x>Go</button>'
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;');

test.each([
  ['its own markup', '<p onclick="hack()">a</p><a href="javascript:hack()">b</a><iframe src="x"></iframe>'],
  ['the title of an accordion', `<div class="rcs_accordion" rcs_accordion_title="${hostile}">a</div>`],
  ['a label', `<button rcs_action="read" rcs_read_options="${hostile},${hostile}">x</button>`],
  [
    'a value of a flowsheet',
    `<div rcs_flowsheet="${hostile}"><p rcs_flowsheet_item="${hostile}" rcs_flowsheet_units="${hostile}" rcs_flowsheet_last_value="${hostile}" rcs_flowsheet_range="${hostile},1"></p></div>`,
  ],
])('%s runs nothing and names no action', (_where, template) => {
  const content = show(`${template}<span data-action="back" data-x="1">c</span>`, critical);
  expect(content.innerHTML).not.toMatch(/hack|<iframe|data-/);
  expect(content.querySelectorAll('[rcs_action="forward"]')).toHaveLength(0);
});

test('a button is named after what its tap will do, by the site or else by the app', () => {
  const template = `
    <button rcs_action="dismiss" rcs_dismiss_options="Hide,Show">x</button>
    <button rcs_action="follow_up">x</button>
    <button rcs_action="read" rcs_read_options="Seen">x</button>
    <button rcs_action="mute">x</button>`;
  const labels = (reminder: object) =>
    [...show(template, reminder).querySelectorAll('button')].map(button => button.textContent);
  expect(labels({ read_ind: 0 })).toEqual(['Hide', 'Follow Up', 'Seen', '']);
  const all = { dismissed_ind: 1, followup_tag_ind: 1, read_ind: 1, mute_ind: 1 };
  expect(labels(all)).toEqual(['Show', 'Unflag Follow Up', 'Mark Unread', 'Unmute']);
  const [mute] = show('<button rcs_action="mute">x</button>').querySelectorAll('button');
  if (mute) relabel(mute, 'mute_ind', readReminder(all));
  expect([mute?.textContent, mute?.ariaLabel]).toEqual(['Unmute', null]);
});

test('what belongs to critical results leaves an empty place in the grid of other alerts', () => {
  const template =
    '<button class="rcs_grid_3" rcs_action="forward">F</button><button rcs_action="reject">R</button><button rcs_action="history">H</button>';
  expect(show(template, critical).textContent).toBe('FRH');
  const other = show(template);
  expect(other.textContent).toBe('\u00A0H');
  expect(other.querySelector('.rcs_grid_3')?.textContent).toBe('\u00A0');
});

test('a site has accordions, flowsheets and a footer, and of the style classes only its own', () => {
  const content = show(`
    <div class="rcs_accordion ui-page" rcs_accordion_title="A &amp;amp; <b>B</b>" rcs_accordion_open="True"><p>Text</p></div>
    <div class="rcs_accordion rcs_bubble" rcs_accordion_title="Open" rcs_accordion_open="true"></div>
    <div class="rcs_footer rcs_label ui-active">Foot</div>
    <div rcs_flowsheet="Chemistry"><p rcs_flowsheet_item="K" rcs_flowsheet_units="mmol/L" rcs_flowsheet_last_value="<LLOQ" rcs_flowsheet_last_date="03/05" rcs_flowsheet_range="3.5,5.1"></p></div>`);
  expect([...content.querySelectorAll('details')].map(({ open }) => open)).toEqual([false, true]);
  expect(content.querySelectorAll('details.rcs_bubble')).toHaveLength(1);
  expect(content.querySelector('summary')?.innerHTML).toBe('A &amp; <b>B</b>');
  expect(content.querySelector('footer')?.innerHTML).toBe('<div class="rcs_footer rcs_label">Foot</div>');
  const cells = [...content.querySelectorAll('tbody tr:last-child > *')].map(cell => cell.textContent);
  expect(cells).toEqual(['K ( mmol/L )', '<LLOQ', '03/05', '3.5 - 5.1']);
});

test.each<[0 | 1, string, string, string]>([
  [1, 'MM/DD/YYYY', '1/5/2023', '01/05/2023'],
  [0, 'MM/DD/YYYY', ' 01/05/2023 ', '05/01/2023'],
  [0, 'MM/DD/YYYY', 'unknown', 'unknown'],
  [0, 'MM/DD/YYYY', '<b>1/5/2023</b>', '05/01/2023'],
  [0, 'MM/DD/YYYY HH:mm', '01/05/2023 9:05', '05/01/2023 09:05'],
  [0, 'MM/DD/YYYY', '01/05/2023 09:05:30', '05/01/2023'],
  [0, 'MM/DD/YYYY HH:mm', '01/05/2023 09:05:30', '05/01/2023 09:05'],
  [0, 'MM/DD/YYYY HH:mm', '01/05/2023 1:05 PM', '05/01/2023 1:05 PM'],
  [0, 'MM/DD HH:mm', '01/05/23 09:05', '05/01/23 09:05'],
  [0, 'MM/DD/YY', '01/05 09:05', '05/01 09:05'],
  [0, 'HH:mm', '01/05 09:05', '05/01 09:05'],
  [0, 'MM/DD/YYYY', '01/05/2023 08:00 to 01/06/2023 09:00', '05/01/2023 08:00 to 06/01/2023 09:00'],
  [0, 'MM/DD/YYYY', '13/05/2023', '13/05/2023'],
  [0, 'DD/MM/YYYY', '5/1/2023', '05/01/2023'],
])('a date at a site with US dates: %s, in the form %s: %s is shown as %s', (isUs, format, text, shown) => {
  app.config = { const_date_format_us_ind: isUs };
  expect(show(`<span class="rcs_label" rcs_date_format="${format}">${text}</span>`).textContent).toBe(shown);
});

test("a date that a site marks within a flowsheet has the site's order, too", () => {
  app.config = { const_date_format_us_ind: 0 };
  const date = "<i rcs_date_format='MM/DD/YYYY'>03/05/2024</i>";
  const row = `<p rcs_flowsheet_item="K" rcs_flowsheet_last_date="${date}"></p>`;
  const cells = show(`<div rcs_flowsheet="Chemistry">${row}</div>`).querySelectorAll('td');
  expect(cells[1]?.textContent).toBe('05/03/2024');
});
