import { expect, onTestFinished, test, vi } from 'vitest';
import type { DAXELMobile } from '../app/DAXELMobile';
import { press, tap } from '../testing/finger';
import { ComponentBase, KeptRows } from '.';

interface Message {
  id: number;
  text: string;
}

const app: DAXELMobile = Object.assign(Object.create(null), {
  session: { signal: new AbortController().signal },
});

class Row extends ComponentBase {
  constructor(public message: Message) {
    super('Row', { templates: { row: '<li><button style="height: 60px">{{text}}</button></li>' } }, app);
    this.init();
  }

  protected override _render(): HTMLElement {
    return this.renderTemplate('row', this.message);
  }
}

class Inbox extends ComponentBase {
  readonly rows = new KeptRows<Message, Row>(this, {
    make: message => new Row(message),
    keyOf: ({ id }) => String(id),
    takes: (row, message) => {
      if (row.message.text !== message.text) return false;
      row.message = message;
      return true;
    },
  });

  constructor() {
    super('Inbox', { templates: { inbox: '<main></main>' } }, app);
    this.init();
  }

  protected override _render(): HTMLElement {
    const element = this.renderTemplate('inbox');
    element.append(this.rows.element);
    return element;
  }
}

function openInbox() {
  const inbox = new Inbox();
  document.body.append(inbox.render());
  onTestFinished(() => {
    inbox.destroy();
    inbox.jqDom.remove();
  });
  const texts = () => [...inbox.rows.element.children].map(row => row.textContent);
  return { inbox, rows: inbox.rows, texts };
}

const buttonAt = (x: number, y: number) => document.elementFromPoint(x, y)?.closest('button') ?? null;

const potassium = { id: 1, text: 'Potassium 6.1' };
const consult = { id: 2, text: 'Consult' };
const pushed = { id: 3, text: 'New message' };

test('a row that is pressed is the one that is tapped, whatever comes above it meanwhile', async () => {
  const { inbox, rows } = openInbox();
  const tapped: string[] = [];
  rows.onTap('button', ({ message }) => tapped.push(message.text));
  inbox.jqDom.style.paddingBlock = '2000px';
  rows.show([potassium, consult]);
  rows.element.scrollIntoView();
  const finger = await press(rows.shown[1]?.jqDom.querySelector('button') ?? rows.element);
  rows.show([pushed, potassium, consult]);
  for (let frames = 0; frames < 2; frames++) await new Promise(requestAnimationFrame); // or the browser may drop the tap
  await finger.lift();
  await expect.poll(() => tapped).toEqual(['Consult']);
});

test('at the start of a list what has just come is in sight, and no tap that was meant for another row hits it', async () => {
  const { inbox, rows } = openInbox();
  inbox.jqDom.style.paddingBlockEnd = '2000px';
  scrollTo(0, 0);
  rows.show([potassium, consult]);
  const { left, top } = rows.shown[0]?.jqDom.getBoundingClientRect() ?? { left: 0, top: 0 };
  const isTapped = () => Boolean(rows.at(buttonAt(left + 5, top + 5)));
  expect(isTapped()).toBe(true);
  rows.show([pushed, potassium, consult]);
  expect(rows.shown[0]?.jqDom.getBoundingClientRect().top).toBe(top);
  expect(isTapped()).toBe(false);
  await expect.poll(isTapped).toBe(true);
});

test('no tap that was on its way to a row hits another one that has come in between, or moved up', async () => {
  const { inbox, rows } = openInbox();
  inbox.jqDom.style.paddingBlockEnd = '2000px';
  scrollTo(0, 0);
  rows.show([potassium, consult]);
  const { left, top } = rows.shown[1]?.jqDom.getBoundingClientRect() ?? { left: 0, top: 0 };
  const isTapped = () => Boolean(rows.at(buttonAt(left + 5, top + 5)));
  for (const change of [
    [potassium, pushed, consult],
    [potassium, consult],
  ]) {
    await expect.poll(isTapped).toBe(true);
    rows.show(change);
    expect(isTapped()).toBe(false);
  }
});

test.each([
  ['on the screen', () => 0],
  ['below its edge', () => innerHeight - 100],
])(
  'when a row leaves, the one above it takes its tap, and the next one (%s) none that was meant for it',
  (_from, start) => {
    const { inbox, rows } = openInbox();
    inbox.jqDom.style.paddingBlock = `${start()}px 2000px`;
    scrollTo(0, 0);
    rows.show([potassium, consult, pushed]);
    const places = [0, 1].map(index => rows.shown[index]?.jqDom.getBoundingClientRect() ?? new DOMRect());
    rows.show([potassium, pushed]);
    const tapped = places.map(({ left, top }) => rows.at(buttonAt(left + 5, top + 5)));
    expect(tapped.map(row => row?.message.text)).toEqual([potassium.text, undefined]);
  },
);

test('a row that looks different by now takes its own tap at once; one in the place of another takes none', () => {
  const { inbox, rows } = openInbox();
  inbox.jqDom.style.paddingBlockEnd = '2000px';
  scrollTo(0, 0);
  const last = { id: 4, text: 'Hemoglobin 5.9' };
  const former = [potassium, consult, pushed, last];
  rows.show(former);
  const places = rows.shown.map(({ jqDom }) => jqDom.getBoundingClientRect());
  const tapped = () => places.map(({ left, top }) => rows.at(buttonAt(left + 5, top + 5))?.message.id);
  const seen = (message: Message) => ({ ...message, text: `${message.text}, seen` });
  const loaded = [potassium, seen(consult), seen(last), { id: 5, text: 'Lactate 4.2' }];
  rows.renew(loaded);
  rows.show(loaded);
  expect(tapped()).toEqual([potassium.id, consult.id, undefined, undefined]);
});

test('a row that has just moved takes no tap sooner when it is drawn anew meanwhile', async () => {
  const { inbox, rows } = openInbox();
  inbox.jqDom.style.paddingBlockEnd = '2000px';
  scrollTo(0, 0);
  rows.show([potassium, consult]);
  const { left, top } = rows.shown[1]?.jqDom.getBoundingClientRect() ?? new DOMRect();
  const tapped = () => rows.at(buttonAt(left + 5, top + 5))?.message.text;
  rows.show([pushed, potassium, consult]);
  const loaded = [pushed, { ...potassium, text: 'Potassium 6.1, seen' }, consult];
  rows.renew(loaded);
  rows.show(loaded);
  expect(tapped()).toBeUndefined();
  await expect.poll(tapped).toBe('Potassium 6.1, seen');
});

test('a tap at the edge of a row that has just moved does not go to the row above it', async () => {
  const { inbox, rows } = openInbox();
  const tapped: string[] = [];
  rows.onTap('button', ({ message }) => tapped.push(message.text));
  inbox.jqDom.style.paddingBlockEnd = '2000px';
  scrollTo(0, 0);
  const first = { id: 4, text: 'Hemoglobin 5.9' };
  rows.show([first, potassium, consult, pushed]);
  const { left, top } =
    rows.shown[2]?.jqDom.querySelector('button')?.getBoundingClientRect() ?? new DOMRect();
  rows.show([first, potassium, pushed]);
  await tap({ getBoundingClientRect: () => new DOMRect(left, top, 20, 6) });
  await tap(rows.shown[0]?.jqDom.querySelector('button') ?? rows.element);
  await expect.poll(() => tapped).toContain(first.text);
  expect(tapped).not.toContain(potassium.text);
});

test('a row that moves to the top leaves the others where they are read, and takes no tap meant for them', () => {
  const { inbox, rows } = openInbox();
  inbox.jqDom.style.paddingBlock = '2000px';
  rows.show([potassium, consult, pushed]);
  rows.element.scrollIntoView();
  const topOf = (index: number) => rows.shown[index]?.jqDom.getBoundingClientRect().top;
  const before = topOf(0);
  rows.show([pushed, potassium, consult]);
  expect(topOf(1)).toBe(before);

  inbox.jqDom.style.paddingBlockStart = '0';
  scrollTo(0, 0);
  rows.show([consult, pushed, potassium]);
  const { left, top } = rows.shown[1]?.jqDom.getBoundingClientRect() ?? { left: 0, top: 0 };
  expect(rows.at(buttonAt(left + 5, top + 5))).toBe(undefined);
});

test('a row that is pressed stays under the finger when the one above it moves to the top', async () => {
  const { inbox, rows } = openInbox();
  inbox.jqDom.style.paddingBlockEnd = '2000px';
  scrollTo(0, 0);
  rows.show([potassium, consult, pushed]);
  const last = rows.shown[2]?.jqDom ?? rows.element;
  const { top } = last.getBoundingClientRect();
  const finger = await press(last.querySelector('button') ?? last);
  rows.show([consult, potassium, pushed]);
  expect(last.getBoundingClientRect().top).toBe(top);
  await finger.lift();
});

test('at the start of a page, where it cannot stay under the finger, a pressed row gives its tap to no other one', () => {
  const { inbox, rows } = openInbox();
  inbox.jqDom.style.paddingBlockEnd = '2000px';
  scrollTo(0, 0);
  rows.show([potassium, consult, pushed]);
  const pressed = rows.shown[1]?.jqDom ?? rows.element;
  const { left, top } = pressed.getBoundingClientRect();
  vi.spyOn(pressed, 'matches').mockReturnValue(true); // a finger of the tests makes nothing `:active`
  rows.show([consult, pushed]);
  expect(rows.at(buttonAt(left + 5, top + 5))).toBe(undefined);
});

test('what is loaded again draws only the rows that look different, and ends those that are gone', () => {
  const { rows, texts } = openInbox();
  rows.show([potassium, consult, pushed]);
  const [first, second, third] = rows.shown;
  const loaded = [{ ...consult, text: 'Consult, answered' }, { ...potassium }];
  rows.renew(loaded);
  expect(texts(), 'until they are shown').toHaveLength(3);
  rows.show(loaded);
  expect(texts()).toEqual(['Consult, answered', 'Potassium 6.1']);
  expect(rows.shown[1]).toBe(first);
  expect([first, second, third].map(row => row?.signal.aborted)).toEqual([false, true, true]);
  expect(rows.at(first?.jqDom.firstElementChild ?? null)?.message).toBe(loaded[1]);
});
