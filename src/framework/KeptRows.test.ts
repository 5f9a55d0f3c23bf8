import { expect, onTestFinished, test } from 'vitest';
import type { DAXELMobile } from '../app/DAXELMobile';
import { press } from '../testing/finger';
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
  await finger.lift();
  await expect.poll(() => tapped).toEqual(['Consult']);
});

test('at the start of a list what has just come is in sight, and no tap that was meant for another row hits it', async () => {
  const { inbox, rows } = openInbox();
  inbox.jqDom.style.paddingBlockEnd = '2000px';
  scrollTo(0, 0);
  rows.show([potassium, consult]);
  const { left, top } = rows.shown[0]?.jqDom.getBoundingClientRect() ?? { left: 0, top: 0 };
  const isTapped = () => Boolean(rows.at(document.elementFromPoint(left + 5, top + 5)));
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
  const isTapped = () => Boolean(rows.at(document.elementFromPoint(left + 5, top + 5)));
  for (const change of [
    [potassium, pushed, consult],
    [potassium, consult],
  ]) {
    await expect.poll(isTapped).toBe(true);
    rows.show(change);
    expect(isTapped()).toBe(false);
  }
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
  expect(rows.at(document.elementFromPoint(left + 5, top + 5))).toBe(undefined);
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
