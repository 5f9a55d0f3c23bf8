import dayjs from 'dayjs';
import { textOf } from '../app/requests/reading';
import { placeToCut } from '../app/text/placeToCut';
import { readWrittenDate } from '../records/dates';
import { abbreviatePhrase } from './abbreviation';
import { type Attributes, integerOf } from './attributes';
import { leadingInteger } from './decimals';

const hour = 3_600_000;

/** Markup is not cut within a tag either. In what people type "HR <baseline or BP >180" is none. */
function placeToCutMarkup(text: string, position: number): number {
  const place = placeToCut(text, position);
  const start = text.slice(0, place).lastIndexOf('<');
  const [tag = ''] = (start >= 0 && /^<\/?[a-z][^<>]*>/i.exec(text.slice(start))) || [];
  return start + tag.length > place ? start : place;
}

/** As much of the text as fits into a box, counted in characters. Each line ends with a break; "…" stands for the rest. */
function fitTextToBox(text: string, rows: number, columns: number): string {
  let room = rows * columns;
  const fitting: string[] = [];
  for (const line of text.split('<br>')) {
    if (room <= 0) break;
    fitting.push(line.length > room ? line.slice(0, placeToCutMarkup(line, room)) : line);
    room -= columns * (Math.floor(line.length / columns) + 1);
  }
  const shown = fitting.join('<br>');
  const rest = text.slice(shown.length).replaceAll('<br>', '');
  return `${shown}${rest && '…'}<br>`;
}

// Not any three letters: "08:00 KCl, 20 mEq" begins with a time and a medication.
const zone = '(?:[ACEHMP][SD]T|UTC|GMT|BST|[CEW]ET|IST)';
const stamp = String.raw`\d{1,2}/\d{1,2}/(?:\d{4}|\d\d)\s+\d{1,2}:\d\d(?::\d\d)?(?:\s+${zone}\b)?`;
const stampAnywhere = new RegExp(stamp, 'i');
const stampBeforeComma = new RegExp(`${stamp},\\s`, 'i');

/** An order that begins with its time tells that only once, and without a comma. */
function formatOrder(line: string): string {
  const start = line.search(stampAnywhere);
  const comma = start < 0 ? -1 : line.indexOf(', ', start);
  if (comma < 0) return line;
  const order = line.slice(0, comma);
  const details = withoutText(line.slice(comma + 2), order);
  return `${order}${details && ` ${details}`}`.replace(stampBeforeComma, '');
}

function withoutText(text: string, part: string): string {
  const literally = part.replace(/[.*+?^${}()|[\]\\]/g, String.raw`\$&`);
  return text.replace(new RegExp(literally, 'gi'), '');
}

const withoutLastBreak = (text: string) => text.replace(/<br>$/i, '');

/** Before every line but those that begin with markup. */
function addBefore(text: string, mark: string): string {
  const lines = withoutLastBreak(text).replace(/<br>(?!<)/gi, () => `<br>${mark}`);
  return lines.startsWith('<') ? lines : mark + lines;
}

function addBullets(text: string, bullet: string): string {
  if (/^false$/i.test(bullet)) return text;
  return addBefore(text, /^true$/i.test(bullet) ? '&bull; ' : bullet);
}

/** After every line but those that markup follows; always after the last. */
function addAfter(text: string, mark: string): string {
  return withoutLastBreak(text).replace(/<br>(?!<)/gi, lineBreak => mark + lineBreak) + mark;
}

function formatDate(text: string, pattern: string): string {
  const date = readWrittenDate(text);
  return date ? dayjs(date).format(pattern) : text;
}

/** Without its first characters, if it has more. */
function dropStart(text: string, length: number): string {
  if (text.length <= length) return text;
  return text.slice(/^\d{9,}$/.test(text) ? length : placeToCutMarkup(text, length)); // the end of somebody's number
}

/** No longer than that. "…" says that a number was left out, of which a part would be another one. */
function cutEnd(text: string, length: number): string {
  if (text.length <= length) return text;
  const end = length && (placeToCutMarkup(text, length) || text.length); // a number alone stays whole
  return text.slice(0, end) + (end < length ? '…' : '');
}

export function isSwitchedOn(attribute: unknown): boolean {
  return !/^(false|no|)$/i.test(textOf(attribute));
}

/**
 * The chosen text as the placeholder wants it; markup, like every text that the site has written there. `finish` gets it
 * before the site's own words stand around it.
 */
export function formatText(chosen: string, attributes: Attributes, finish = (text: string) => text): string {
  const attribute = (name: string) => textOf(attributes[name]);
  const [rows, columns] = [integerOf(attributes, 'fitrows', 0), integerOf(attributes, 'fitcols', 0)];
  let text = chosen;
  if (text) {
    // First: with a word before it, it would be no date.
    if (/^date$/i.test(attribute('data_format')) && attribute('display_format'))
      text = formatDate(text, attribute('display_format')) || text;
    if (rows > 0 && columns > 0) text = fitTextToBox(text, rows, columns);
    if (isSwitchedOn(attributes.format_order)) text = text.split('<br>').map(formatOrder).join('<br>');
    if (isSwitchedOn(attributes.abbreviate)) text = abbreviatePhrase(text, attribute('abbreviate'));
    if (attribute('bullet')) text = addBullets(text, attribute('bullet'));
    if (attribute('prefix')) text = addBefore(text, attribute('prefix'));
    if (attribute('suffix')) text = addAfter(text, attribute('suffix'));
    if (attribute('display_replace_regexp'))
      text = text.replace(attribute('display_replace_regexp'), () => attribute('display_replace_with'));
    text = dropStart(text, integerOf(attributes, 'display_trim_length', 0));
    text = cutEnd(text, integerOf(attributes, 'display_length', text.length));
    text = finish(text);
  }
  const newLine = attribute('newline');
  return [
    attribute('before'),
    newLine === 'before' && '<br>',
    text,
    newLine === 'after' && '<br>',
    attribute('after'),
  ]
    .filter(Boolean)
    .join('');
}

/** "24|bold,gray": a time, and the looks of what was charted before or after it. */
function readLooks(setting: string, now: Date): { threshold: number; looks: string[] } | undefined {
  const [word = '', looks] = setting.split('|');
  const hours = word === 'today' ? 0 : word === 'yesterday' ? 24 : leadingInteger(word);
  if (hours === undefined || looks === undefined) return undefined;
  return {
    threshold: now.getTime() - hours * hour,
    looks: looks.split(',').filter(look => ['bold', 'italic', 'gray', 'asterisk'].includes(look)),
  };
}

/** The classes that tell a result's age. In spite of their names, the "recent" ones go to what is older. */
export function ageClasses(date: Date | undefined, attributes: Attributes, now: Date): string[] {
  if (!date) return [];
  const older = readLooks(textOf(attributes.format_recent_date) || 'today|bold', now);
  const newer = readLooks(textOf(attributes.format_old_date) || 'today|italic,gray', now);
  return [
    ...(older && date.getTime() < older.threshold ? older.looks : []),
    ...(newer && date.getTime() > newer.threshold ? newer.looks : []),
  ];
}
