import type { DAXELMobile } from '../app/DAXELMobile';
import { keepAngles } from '../app/text/keepAngles';
import { type Markup, markup, sanitise } from '../ui';
import { dateInForm } from './dateInForm';
import type { ReminderRecord } from './records';

// A site writes a page of its own about an alert: its template. It is foreign markup, and what its attributes hold is so
// once more when it comes in as markup. All is built in a document that loads and runs nothing, and cleaned at the end.

const unsupported =
  'iframe, html, title, head, meta, style, link, script, object, audio, video, form, input, textarea, select, option';

const allowedClasses = new Set(
  `rcs_main_section rcs_header rcs_secondary_header rcs_bubble rcs_grid_1 rcs_grid_2 rcs_grid_3 rcs_grid_4
  rcs_btn_blue rcs_btn_red rcs_btn_green rcs_btn_purple rcs_normalcy_critical rcs_normalcy_abnormal rcs_normalcy_high
  rcs_normalcy_low rcs_label rcs_success rcs_table_basic rcs_footer rcs_accordion`.split(/\s+/),
);

/** What the page reads at a tap. */
const keptAttributes = `rcs_action rcs_dismiss_options rcs_follow_up_options rcs_mute_options rcs_read_options
  rcs_task_description rcs_task_date rcs_task_team rcs_task_day_night rcs_order_synonym rcs_order_details`.split(
  /\s+/,
);

type Toggle = 'dismiss' | 'follow_up' | 'mute' | 'read';

interface ToggleKind {
  state: 'dismissed_ind' | 'followup_tag_ind' | 'mute_ind' | 'read_ind';
  /** What a tap will do: while it is off, and while it is on. */
  labels: [off: string, on: string];
  /** The same after a tap, where that is called otherwise. */
  labelsAfterTap?: [off: string, on: string];
}

const toggles: Record<Toggle, ToggleKind> = {
  dismiss: { state: 'dismissed_ind', labels: ['Dismiss', 'Restore'] },
  follow_up: { state: 'followup_tag_ind', labels: ['Follow Up', 'Unflag Follow Up'] },
  mute: { state: 'mute_ind', labels: ['Mute', 'Unmute'] },
  read: {
    state: 'read_ind',
    labels: ['Mark Read', 'Mark Unread'],
    labelsAfterTap: ['Mark as Read', 'Mark as Unread'],
  },
};

/** In an attribute only newer browsers escape angles. */
const withAngles = (html: string) =>
  html.replace(/="[^"]*"/g, attribute => attribute.replaceAll('&lt;', '<').replaceAll('&gt;', '>'));

/** Whether a site has written its template as browsers write markup. `rcs_order_details`, a JSON text, may stand in any quotes. */
export function isValidTemplate(template: string): boolean {
  const text = template.replace(/\s+rcs_order_details\s*=\s*(?:"[^"]*"|'[^']*')/g, '');
  const content = parse(text);
  return withAngles(content.innerHTML) === withAngles(text) && !content.querySelector(':invalid');
}

export interface RichContent {
  body: Markup;
  /** Stays in sight, whatever is read. */
  footer?: Markup;
}

/** The template as the page shows it, with its buttons named after the alert's state. */
export function transformTemplate(app: DAXELMobile, template: string, reminder: ReminderRecord): RichContent {
  const content = parse(template);
  removeUnsupported(content);
  for (const element of content.querySelectorAll('[rcs_action]')) updateToggle(element, reminder);
  for (const element of content.querySelectorAll('.rcs_accordion')) toAccordion(element);
  for (const element of content.querySelectorAll('[rcs_flowsheet]')) toFlowsheet(element);
  for (const element of content.querySelectorAll('[rcs_date_format]')) formatDate(app, element);
  // A style sheet that looked for these itself would have the browser look through each page at each change of a style.
  for (const element of content.querySelectorAll('[style*="background" i], [bgcolor]'))
    element.classList.add('k7r-dm-rcs-coloured');
  if (reminder.reminder_class !== 'CRITICAL_RESULT') removeCriticalActions(content);
  for (const column of content.querySelectorAll('[class*="rcs_grid_"]:not(tr, td, th)')) toRow(column);
  const footer = parse('');
  footer.append(...content.querySelectorAll('.rcs_footer'));
  const clean = (part: Element) => sanitise(part.innerHTML, { keep: keptAttributes });
  return { body: clean(content), footer: footer.hasChildNodes() ? clean(footer) : undefined };
}

/** Names a button after what its next tap will do, when this member of the alert has changed. */
export function relabel(button: Element, path: string, reminder: ReminderRecord): void {
  const action = button.getAttribute('rcs_action');
  if (!isToggle(action) || toggles[action].state !== path) return;
  const isOn = reminder[toggles[action].state] ?? 0;
  const { labels, labelsAfterTap = labels } = toggles[action];
  const own = optionsOf(button, action)[isOn];
  const mayBeEmpty = action === 'mute' || action === 'read';
  const label = mayBeEmpty ? own : own || undefined;
  button.replaceChildren(cleaned(label ?? labelsAfterTap[isOn] ?? ''));
  button.ariaLabel = null; // it named the state before
}

function parse(markupText: string): HTMLElement {
  const content = document.implementation.createHTMLDocument('').createElement('div');
  content.innerHTML = markupText;
  return content;
}

/** What marks a date may come in with markup from an attribute. */
const dateMark = { keep: ['rcs_date_format'] };

/** Markup from an attribute: none of it may name an action. */
function cleaned(text: string): DocumentFragment {
  const content = parse(sanitise(keepAngles(text), dateMark).toString());
  removeUnsupported(content);
  const fragment = document.createDocumentFragment();
  fragment.append(...content.childNodes);
  return fragment;
}

function removeUnsupported(content: Element): void {
  for (const element of content.querySelectorAll(unsupported)) element.remove();
  for (const element of content.querySelectorAll('*')) {
    const classes = element.getAttribute('class')?.split(' ');
    if (classes) element.setAttribute('class', classes.filter(name => allowedClasses.has(name)).join(' '));
    for (const name of element.getAttributeNames())
      if (name.startsWith('data-')) element.removeAttribute(name);
  }
}

function isToggle(action: string | null): action is Toggle {
  return action !== null && Object.hasOwn(toggles, action);
}

function optionsOf(element: Element, action: Toggle): string[] {
  const options = element.getAttribute(`rcs_${action}_options`);
  return options ? options.split(',') : [];
}

function updateToggle(element: Element, reminder: ReminderRecord): void {
  const action = element.getAttribute('rcs_action');
  if (!isToggle(action)) return;
  const { state, labels } = toggles[action];
  const isOn = reminder[state];
  // Whether it is muted is not always told.
  if (isOn === undefined) {
    element.replaceChildren();
    element.ariaLabel = labels[0];
  } else element.replaceChildren(cleaned(optionsOf(element, action)[isOn] ?? labels[isOn] ?? ''));
}

function toAccordion(element: Element): void {
  const details = parse(
    '<details class="ui-collapsible"><summary></summary><div></div></details>',
  ).firstElementChild;
  const [title, body] = details?.children ?? [];
  if (!details || !title || !body) return;
  details.classList.add(...element.classList);
  details.classList.remove('rcs_accordion');
  details.toggleAttribute('open', element.getAttribute('rcs_accordion_open') === 'true');
  title.append(cleaned(element.getAttribute('rcs_accordion_title') ?? ''));
  body.append(...element.childNodes);
  element.replaceWith(details);
}

function toFlowsheet(element: Element): void {
  const attributeOf = (row: Element, name: string) => insert(row.getAttribute(`rcs_flowsheet${name}`) ?? '');
  const rows = [...element.querySelectorAll('[rcs_flowsheet_item]')].map(row => {
    const units = attributeOf(row, '_units');
    const [lowest = '', highest = ''] = row.getAttribute('rcs_flowsheet_range')?.split(',') ?? [];
    return markup`<tr>
      <th scope="row">${attributeOf(row, '_item')}${units && markup` <small>( ${units} )</small>`}</th>
      <td>${attributeOf(row, '_last_value')}</td>
      <td>${attributeOf(row, '_last_date')}</td>
      <td>${insert(lowest)} - ${insert(highest)}</td></tr>`;
  });
  const table = markup`<table class="k7r-dm-rcs-flowsheet">
    <thead><tr><th>Result</th><th>Last Value</th><th>Last Date</th><th>Range<wbr>(Min-Max)</th></tr></thead>
    <tbody><tr><th colspan="4">${attributeOf(element, '')}</th></tr>${rows}</tbody></table>`;
  element.replaceWith(...parse(table.toString()).childNodes);
}

function insert(text: string): Markup | '' {
  const holder = parse('');
  holder.append(cleaned(text));
  return text && sanitise(holder.innerHTML, dateMark);
}

/** In the form that the template names, where the date can be read so, and in the site's order. */
function formatDate({ daxelMobileUtilities }: DAXELMobile, element: Element): void {
  const format = element.getAttribute('rcs_date_format') ?? '';
  const text = element.textContent?.trim() ?? '';
  const written = dateInForm(format, text);
  if (!written && element.childElementCount > 0) return;
  const shown = written ?? text;
  const isDayFirst = /^[^M]*D/.test(format);
  element.textContent = isDayFirst ? shown : daxelMobileUtilities._parseAndFormatDateContent(shown);
}

/** Their place in a grid stays. */
function removeCriticalActions(content: Element): void {
  const actions = '[rcs_action="forward"], [rcs_action="acknowledge"], [rcs_action="reject"]';
  for (const element of content.querySelectorAll(actions)) {
    const grid = [...element.classList].find(name => name.startsWith('rcs_grid_'));
    element.outerHTML = grid ? `<div class="${grid}">&nbsp;</div>` : '';
  }
}

/** Columns that follow each other share a grid of their own: the text around them runs on. */
function toRow(column: Element): void {
  // What can't be broken would lie over the column beside it.
  const whole = 'table, button, img, pre, nobr, [style*="nowrap"]';
  const staysWhole = `${whole}, :has(${whole}, [class*="rcs_grid_"])`;
  if (!/\d/.test(column.textContent) && !column.matches(staysWhole)) column.classList.add('k7r-dm-rcs-words');
  let former = column.previousSibling;
  while (former instanceof Comment || (former instanceof Text && !former.data.trim()))
    former = former.previousSibling;
  if (former instanceof Element && former.className === 'k7r-dm-rcs-row') {
    former.append(column);
    return;
  }
  const row = column.ownerDocument.createElement('span');
  row.className = 'k7r-dm-rcs-row';
  column.before(row);
  row.append(column);
}
