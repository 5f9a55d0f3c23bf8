import { beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { DAXELMobile } from '../app/DAXELMobile';
import { ComponentBase, type ComponentDefaults } from '.';

const app: DAXELMobile = Object.assign(Object.create(null), {
  session: { signal: new AbortController().signal },
});

interface NoteData {
  text: string;
  others: string[];
}

class Note extends ComponentBase<NoteData> {
  constructor(text: string) {
    const templates = {
      note: '<p>{{#others}}<input value="{{.}}">{{/others}}<textarea>{{text}}</textarea></p>',
    };
    super('Note', { templates, uiBindings: { others: true } }, app, { text, others: [] });
    this.init();
  }

  override _render(): HTMLElement {
    const element = this.renderTemplate('note', this._data);
    const area = element.querySelector('textarea');
    area?.addEventListener('input', () => {
      this._data.text = area.value;
    });
    return element;
  }
}

class Chart extends ComponentBase<{ failed: boolean }> {
  constructor(notes: Note[]) {
    const templates = { chart: '<main><div class="notes"><my-notes></my-notes></div></main>' };
    super('Chart', { templates, uiBindings: { failed: ['.notes'] } }, app, { failed: false });
    this.registerChild(
      notes.map(comp => ({ comp })),
      'my-notes',
    );
    this.init();
  }

  override _render(): HTMLElement {
    return this.renderTemplate('chart');
  }
}

let notes: Note[];
let chart: Chart;

beforeEach(() => {
  notes = [new Note(''), new Note('')];
  chart = new Chart(notes);
  document.body.replaceChildren(chart.render());
});

test('who writes in a component goes on there when what is around it is drawn afresh', async () => {
  const [, second] = notes;
  second?.jqDom.querySelector('textarea')?.focus();
  await userEvent.keyboard('stabel{ArrowLeft}{ArrowLeft}');
  const old = second?.jqDom;
  chart.data.failed = true;
  await chart.whenReady();
  expect(second?.jqDom).not.toBe(old);
  await userEvent.keyboard('{Delete}{End}e');
  expect(notes.map(note => note.data.text)).toEqual(['', 'stable']);
});

test('nobody goes on in a field that may be another one', async () => {
  const [first] = notes;
  first?.jqDom.querySelector('textarea')?.focus();
  if (first) first.data.others = ['new'];
  await chart.whenReady();
  expect(document.activeElement).toBe(document.body);
});

interface ShiftData {
  night: boolean;
  rows: string[];
}

class Shift extends ComponentBase<ShiftData> {
  constructor() {
    const templates = {
      shift: `<form>
        <button type="button" data-action="turn">{{#night}}Night{{/night}}{{^night}}Day{{/night}}</button>
        <select name="team"><option>Blue</option></select>
        {{#rows}}<button type="button" data-action="remove" data-row="{{.}}">Remove {{.}}</button>{{/rows}}
        {{#rows}}<button type="button" data-action="call">Call {{.}}</button>{{/rows}}
      </form>`,
    };
    const data = { night: false, rows: ['Alpha', 'Bravo'] };
    super('Shift', { templates, uiBindings: { night: true, rows: true } }, app, data);
    this.init();
  }

  override _render(): HTMLElement {
    return this.renderTemplate('shift', this._data);
  }
}

test.each([
  ['[data-action="turn"]', 'Night'],
  ['select', 'Blue'],
  ['[data-row="Bravo"]', 'Remove Bravo'],
])('who works by keyboard stays on %s when it is drawn afresh', async (selector, text) => {
  const shift = new Shift();
  document.body.replaceChildren(shift.render());
  const old = shift.jqDom.querySelector<HTMLElement>(selector);
  old?.focus();
  Object.assign(shift.data, { night: true, rows: ['Bravo'] });
  await shift.whenReady();
  expect(document.activeElement).not.toBe(old);
  expect(document.activeElement?.textContent).toBe(text);
});

test('nobody goes on at a button of what may be another row', async () => {
  const shift = new Shift();
  document.body.replaceChildren(shift.render());
  shift.jqDom.querySelector<HTMLElement>('[data-action="call"]')?.focus();
  shift.data.rows = ['Bravo'];
  await shift.whenReady();
  expect(document.activeElement).toBe(document.body);
});

test('what the user has opened or closed stays so when it is drawn afresh, by its data-key alone', async () => {
  const templates = {
    meds: `<div>{{count}}
      <details data-key="PRN"><summary>PRN</summary></details>
      <p><details data-key="IV" open><summary>IV</summary></details></p>
    </div>`,
  };
  class Meds extends ComponentBase<{ count: number; route: string }> {
    override _render(): HTMLElement {
      return this.renderTemplate('meds', this._data);
    }
  }
  const defaults: ComponentDefaults<Meds> = { templates, uiBindings: { count: true, route: ['details'] } };
  const meds = new Meds('Meds', defaults, app, { count: 1, route: '' });
  meds.init();
  document.body.replaceChildren(meds.render());
  const details = () => [...meds.jqDom.querySelectorAll('details')];
  const before = details();
  for (const each of before) each.open = !each.open;
  for (const change of [{ count: 2 }, { route: 'oral' }]) {
    Object.assign(meds.data, change);
    await meds.whenReady();
    expect(details().map(({ open }) => open)).toEqual([true, false]);
  }
  expect(details()[0]).not.toBe(before[0]);
});
