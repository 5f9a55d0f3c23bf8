import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { DAXELMobile } from '../app/DAXELMobile';
import {
  type AnyComponent,
  ComponentBase,
  type ComponentDefaults,
  type DataBindingRule,
  loadingPage,
  observable,
  type Reject,
  type Resolve,
  watch,
} from '.';

let session: AbortController;
let app: DAXELMobile;
let log: string[];

beforeEach(() => {
  session = new AbortController();
  app = Object.assign(Object.create(null), { session: { signal: session.signal } });
  log = [];
});
afterEach(() => document.body.replaceChildren());

interface WardData {
  name: string;
  note: string;
  shift: { night: boolean };
  beds: string[];
}

const ward: ComponentDefaults<Ward> = {
  templates: {
    ward: `<section>
      <h2>{{name}}</h2><p class="note">{{note}}</p>{{#shift.night}}<b class="night">Night</b>{{/shift.night}}
      <voice-button></voice-button><ul class="beds"><bed-rows></bed-rows></ul>
    </section>`,
  },
  loadingTemplate: '<section class="loading">Loading</section>',
  data: { name: 'ICU', note: '', shift: { night: false }, beds: [] },
};

/** Writes down what happens to it. A step's `resolve` and `reject` are kept for the test to call. */
class Ward extends ComponentBase<WardData> {
  readonly ends: Record<string, { resolve: Resolve; reject: Reject }> = {};

  constructor(
    defaults: Partial<ComponentDefaults<Ward>> = {},
    data: Partial<WardData> = {},
    startsAtOnce = true,
  ) {
    super('Ward', { ...ward, ...defaults }, app, data);
    if (startsAtOnce) this.init();
  }

  _first(resolve: Resolve, reject: Reject): void {
    log.push('first');
    this.ends.first = { resolve, reject };
  }

  _second(resolve: Resolve, reject: Reject): void {
    log.push('second');
    this.ends.second = { resolve, reject };
  }

  _atOnce(resolve: Resolve): void {
    log.push('at once');
    resolve();
  }

  override _init(): void {
    log.push('init');
  }

  override _render(parts?: readonly string[]): HTMLElement {
    log.push(parts ? `render ${parts.join()}` : 'render');
    const element = this.renderTemplate('ward', this._data);
    element.querySelector('h2')?.addEventListener('click', () => log.push(`tap on ${this.data.name}`));
    this.fillSlot(element, 'bed-rows', () => this._data.beds.map(name => new Bed({ name })));
    return element;
  }

  override _renderFinalize(): void {
    log.push('finalize');
  }

  override _afterRender(): void {
    log.push('after render');
  }

  override _afterInDocument(): void {
    log.push('in document');
  }

  override _postRefresh(full: boolean, old: HTMLElement): void {
    log.push(`refreshed ${full ? `all of ${old.className || 'ward'}` : 'parts'}`);
  }

  override _destroy(): void {
    log.push('destroy');
  }
}

class Bed extends ComponentBase<{ name: string; checked: boolean }> {
  constructor(data: { name: string }) {
    const templates = { bed: '<li>{{name}}{{#checked}} ✓{{/checked}}</li>' };
    super('Bed', { templates, uiBindings: { checked: true }, data: { checked: false } }, app, data);
    this.init();
  }

  override _render(): HTMLElement {
    log.push(`draw ${this.data.name}`);
    return this.renderTemplate('bed', this._data);
  }

  override _destroy(): void {
    log.push(`end ${this.data.name}`);
  }
}

const shown = (selector: string) => document.querySelector(selector)?.textContent;
const beds = () => [...document.querySelectorAll('li')].map(bed => bed.textContent);

/** Runs something that reports an error, and returns what was reported. */
async function reported(work: () => void | Promise<void>): Promise<string[]> {
  const messages: string[] = [];
  const keep = (event: ErrorEvent) => {
    event.preventDefault();
    messages.push(event.message);
  };
  window.addEventListener('error', keep);
  await work();
  window.removeEventListener('error', keep);
  return messages;
}

test('steps, _init, drawing and its hooks follow one another', async () => {
  const component = new Ward(
    {
      initList: [
        { method: '_first' },
        { method: '_second', condition: () => true },
        { method: '_atOnce', condition: () => false },
      ],
    },
    { beds: ['1'] },
  );
  document.body.append(component.render());
  expect(shown('.loading')).toBe('Loading');
  component.ends.second?.resolve();
  expect(component.state).toBe('running');
  expect(log).toEqual(['first', 'second']);

  component.ends.first?.resolve();
  expect(shown('.loading'), 'the code that resolves the last step ends first').toBe('Loading');
  await component.whenReady();
  expect(log.slice(2)).toEqual([
    'init',
    'render',
    'draw 1',
    'finalize',
    'after render',
    'refreshed all of loading',
    'in document',
  ]);
  expect([...document.querySelectorAll('section')]).toEqual([component.jqDom]);
  expect(shown('h2')).toBe('ICU');
});

test('what is done at once is shown at once', async () => {
  const component = new Ward({ initList: [{ method: '_atOnce' }] });
  expect(log).toEqual(['at once', 'init']);
  const element = component.render();
  expect(element.querySelector('h2')?.textContent).toBe('ICU');
  expect(log.slice(2)).toEqual(['render', 'finalize', 'after render']);
  document.body.append(element);
  await expect.poll(() => log.at(-1)).toBe('in document');
});

test('the first render starts the steps of a component that has not started, also as a child', () => {
  const child = new Ward({ initList: [{ method: '_atOnce' }] }, {}, false);
  const parent = new Ward();
  parent.registerChild(child, 'voice-button');
  child.data.name = 'Ward B';
  expect(log).toEqual(['init']);
  const element = parent.render();
  expect(log.slice(0, 5)).toEqual(['init', 'render', 'at once', 'init', 'render']);
  expect(element.querySelector(':scope section h2')?.textContent).toBe('Ward B');
});

test('a blocking step that fails leaves the loading view, and a retry heals it', async () => {
  const masks: string[] = [];
  const component = new Ward({
    initList: [{ method: '_first' }],
    showLoadMask: () => masks.push('show'),
    hideLoadMask: () => masks.push('hide'),
  });
  document.body.append(component.render());
  const opened = component.whenReady();
  component.ends.first?.reject('timeout');
  await expect(opened).rejects.toBe('timeout');
  expect(component.state).toBe('failed');
  expect(shown('.loading')).toBe('Loading');

  component.ends.first?.resolve();
  await component.whenReady();
  expect(shown('h2')).toBe('ICU');
  expect(masks).toEqual(['show', 'hide']);
});

test('a step that does not block neither delays the view nor harms it', async () => {
  const component = new Ward({
    initList: [{ method: '_first', blocks: false, preventRender: true }],
    uiBindings: { note: ['.note'] },
  });
  document.body.append(component.render());
  const view = document.querySelector('section');
  expect(shown('h2')).toBe('ICU');
  expect(component.isReady()).toBe(false);

  component.data.note = 'Written meanwhile';
  await expect.poll(() => shown('.note')).toBe('Written meanwhile');
  component.ends.first?.reject('timeout');
  await component.whenReady();
  expect(document.querySelector('section')).toBe(view);
});

test('a long list grows and shrinks around the rows that stay; who works in one of them goes on there', async () => {
  class Beds extends ComponentBase<{ names: string[] }> {
    override _render(): HTMLElement {
      const element = this.renderTemplate('beds');
      this.fillSlot(element, 'bed-rows', (former: Bed[]) =>
        this._data.names.map(name => former.find(bed => bed.data.name === name) ?? new Bed({ name })),
      );
      return element;
    }
  }
  const templates = { beds: '<div><ul><bed-rows></bed-rows></ul></div>' };
  const list = new Beds('Beds', { templates, uiBindings: { names: ['ul'] } }, app, {
    names: ['1', '2', '3'],
  });
  document.body.append(list.render());
  const rows = () => [...list.jqDom.querySelectorAll<HTMLElement>('li')];
  const [, second] = rows();
  const field = document.createElement('input');
  field.value = 'check lines';
  second?.append(field);
  field.focus();
  field.setSelectionRange(2, 4);

  log = [];
  list.data.names = ['0', '2', '3', '4'];
  list.flush();
  expect(log).toEqual(['end 1', 'draw 0', 'draw 4']);
  expect(rows().map(row => row.firstChild?.textContent)).toEqual(['0', '2', '3', '4']);
  expect(rows()[1]).toBe(second);
  expect([document.activeElement, field.selectionStart, field.selectionEnd]).toEqual([field, 2, 4]);

  list.render();
  expect(rows()[1]).toBe(second);
  list.destroy();
});

test('a section that is kept comes back with what was written in it, and ends when it is told to or with its owner', () => {
  class Chart extends ComponentBase<{ section: string }> {
    readonly sections = ['labs', 'plan'].map(name => this.keepChild(new Ward({}, { name })));

    override _render(): HTMLElement {
      const element = this.renderTemplate('chart');
      this.fillSlot(element, 'chart-section', () =>
        this.sections.filter(({ _data }) => _data.name === this._data.section),
      );
      return element;
    }
  }
  const templates = { chart: '<div><main><chart-section></chart-section></main></div>' };
  const chart = new Chart('Chart', { templates, uiBindings: { section: ['main'] } }, app, {
    section: 'plan',
  });
  chart.init();
  document.body.append(chart.render());
  const show = (section: string) => {
    chart.data.section = section;
    chart.flush();
    return shown('h2');
  };
  const note = document.createElement('textarea');
  document.querySelector('section')?.append(note);
  note.value = 'NPO from 6';
  log = [];
  expect([show('labs'), note.isConnected]).toEqual(['labs', false]);
  expect([show('plan'), note.isConnected, note.value]).toEqual(['plan', true, 'NPO from 6']);
  expect(log).not.toContain('destroy');

  chart.sections[1]?.destroy();
  expect([shown('h2'), log.at(-1)]).toEqual([undefined, 'destroy']);
  chart.destroy();
  expect(
    log.filter(entry => entry === 'destroy'),
    'also the one that nobody saw',
  ).toHaveLength(2);
});

test('data comes from the creator, and from copies of the defaults', () => {
  const record = { name: 'Own', shift: undefined };
  const [one, other] = [new Ward({}, record), new Ward()];
  expect(one._data).toBe(record);
  one.data.beds.push('1');
  one.data.shift.night = true;
  expect(other.data).toEqual({ name: 'ICU', note: '', shift: { night: false }, beds: [] });
});

test('options take the place of defaults, and a class reads its own from them', () => {
  class Search extends ComponentBase<{ text: string }, { select_multiple: boolean }> {
    override _render(): HTMLElement {
      return this.renderTemplate(this.options.select_multiple ? 'many' : 'one');
    }
  }
  const templates = { one: '<i>One</i>', many: '<i>Many</i>' };
  const drawn = (...options: ConstructorParameters<typeof Search>[4][]) =>
    options.map(given => new Search('Search', { templates }, app, null, given).render().textContent);
  expect(drawn(null, { select_multiple: true }, { templates: { one: '<i>Another</i>' } })).toEqual([
    'One',
    'Many',
    'Another',
  ]);
});

test('bound methods run in order inside the write, then the watchers outside', () => {
  const component = new Ward({ dataBindings: { name: { methods: ['_second', '_atOnce'] } } });
  log = [];
  watch(component.data, ([change]) => log.push(`outside ${change?.path}`));
  component.data.name = 'Ward B';
  log.push('written');
  expect(log).toEqual(['second', 'at once', 'outside name', 'written']);

  log = [];
  component.quietly(() => {
    component.data.name = 'Ward C';
  });
  component._data.name = 'Ward D';
  expect(log, 'quiet writes are still seen outside, silent ones nowhere').toEqual(['outside name']);
});

const rule: DataBindingRule<'_atOnce'> = { methods: ['_atOnce'] };

test.each<[string, ComponentDefaults<Ward>['dataBindings'], number]>([
  ['its path', { 'shift.night': rule }, 1],
  ['a pattern of it', { '/^shift.*/': rule }, 1],
  ['a pattern of other paths', { '/^night/': rule }, 0],
  ['the record above', { shift: rule }, 0],
])('a nested write and a rule for %s', (_key, dataBindings, runs) => {
  const component = new Ward({ dataBindings });
  log = [];
  component.data.shift.night = true;
  expect(log).toHaveLength(runs);
});

test('a nested key hears of a replaced record only when its own value is another', () => {
  const component = new Ward({ dataBindings: { 'shift.night': rule } });
  log = [];
  component.data.shift = { night: false };
  expect(log).toEqual([]);
  component.data.shift = { night: true };
  expect(log).toEqual(['at once']);
});

test('while a preventRender step runs, its writes start no binding', async () => {
  for (const preventRender of [true, false]) {
    log = [];
    const component = new Ward({
      dataBindings: { name: rule },
      initList: [{ method: '_first', preventRender }],
    });
    component.ends.first?.reject();
    component.data.name = 'From the retry';
    component.ends.first?.resolve();
    component.data.name = 'Later';
    expect(log).toEqual(['first', ...(preventRender ? [] : ['at once']), 'init', 'at once']);
  }
});

test('delayRefresh holds back the redraw that the change causes, and no other', async () => {
  const component = new Ward({
    dataBindings: { name: { methods: ['_first', '_second'], delayRefresh: true } },
    uiBindings: { name: ['h2'], note: ['.note'] },
  });
  document.body.append(component.render());
  component.data.name = 'Ward B';
  component.data.note = 'Drawn meanwhile';
  await expect.poll(() => shown('.note')).toBe('Drawn meanwhile');
  component.ends.first?.resolve();
  component.flush();
  expect(shown('h2')).toBe('ICU');
  component.ends.second?.reject();
  await component.whenReady();
  expect(shown('h2')).toBe('Ward B');
});

test('a bound method that fails and is healed by a retry draws what the retry has brought', async () => {
  const component = new Ward({
    dataBindings: { name: { methods: ['_first'], delayRefresh: true } },
    uiBindings: { name: true },
  });
  document.body.append(component.render());
  component.data.name = 'Ward B';
  component.ends.first?.reject('timeout');
  await component.whenReady();
  component._data.note = 'From the retry';
  component.ends.first?.resolve();
  await component.whenReady();
  expect(shown('.note')).toBe('From the retry');
});

test('a method bound with `after` sees all that the writer wrote', async () => {
  const component = new Ward({ dataBindings: { name: { methods: ['_atOnce'], after: true } } });
  log = [];
  component.data.name = 'Ward B';
  log.push('written');
  expect(component.isReady()).toBe(false);
  await component.whenReady();
  expect(log).toEqual(['written', 'at once']);
});

test('many writes make one redraw, also when a key is back at its old value', async () => {
  const component = new Ward({ uiBindings: { 'shift.night': true, name: ['h2'] } });
  document.body.append(component.render());
  await expect.poll(() => log.at(-1)).toBe('in document');
  log = [];
  component.data.shift.night = true;
  component.data.shift.night = false;
  component.data.name = 'Ward B';
  expect(log).toEqual([]);
  await component.whenReady();
  expect(log).toEqual(['render', 'finalize', 'after render', 'refreshed all of ward', 'in document']);

  component.data.name = 'Ward C';
  component.flush();
  expect(shown('h2')).toBe('Ward C');
});

test('a partial redraw swaps the named parts and leaves the rest alive', async () => {
  const component = new Ward({ uiBindings: { name: ['h2'], beds: ['.beds'] } }, { beds: ['1', '2'] });
  document.body.append(component.render());
  await component.whenReady();
  const [root, row] = [document.querySelector('section'), document.querySelector('li')];
  const rows: AnyComponent[] = [];
  component.eachChildComponent(child => rows.unshift(child));

  log = [];
  component.data.name = 'Ward B';
  await component.whenReady();
  expect(log).toEqual(['render h2', 'finalize', 'after render', 'refreshed parts']);
  expect(document.querySelector('section')).toBe(root);
  expect(document.querySelector('li')).toBe(row);
  document.querySelector('h2')?.click();
  expect(log.at(-1)).toBe('tap on Ward B');
  const [first] = rows;
  if (first instanceof Bed) first.data.checked = true;
  await expect.poll(beds).toEqual(['1 ✓', '2']);

  log = [];
  component.data.beds = ['3'];
  await component.whenReady();
  expect(log.slice(0, 4)).toEqual(['render .beds', 'end 1', 'end 2', 'draw 3']);
  expect(beds()).toEqual(['3']);
});

test('a part that appears or disappears is drawn with the whole view', async () => {
  const component = new Ward({ uiBindings: { 'shift.night': ['.night'] } });
  document.body.append(component.render());
  component.data.shift.night = true;
  await component.whenReady();
  expect(shown('.night')).toBe('Night');
  component.data.shift.night = false;
  await component.whenReady();
  expect(shown('.night')).toBeUndefined();
});

test('who types in a field that is drawn afresh at every letter goes on where they were', async () => {
  const templates = { ward: '<section><h2></h2><input id="ward-search" value="{{name}}"></section>' };
  class Search extends Ward {
    override _render(): HTMLElement {
      const element = super._render();
      const field = element.querySelector('input');
      field?.addEventListener('input', () => {
        this.data.name = field.value;
      });
      return element;
    }
  }
  const component = new Search({ templates, uiBindings: { name: true } }, { name: 'IU' });
  document.body.append(component.render());
  const field = document.querySelector('input');
  field?.focus();
  field?.setSelectionRange(1, 1);
  await userEvent.keyboard('C 4');
  expect(field?.isConnected).toBe(false);
  expect(document.querySelector('input:focus')).toHaveValue('IC 4U');
});

test('children stand at their tags, in the order of their registration', () => {
  const templates = {
    ward: `<section><voice-button></voice-button><fish-bone component_id="2"></fish-bone><fish-bone component_id="1"></fish-bone>
      <table><tbody data-rows></tbody></table><bed-rows></bed-rows></section>`,
  };
  const component = new Ward({ templates });
  component.registerChild([{ comp: new Bed({ name: 'row 1' }), tagName: 'bed-row' }], 'tbody[data-rows]');
  component.registerChild(new Bed({ name: 'one' }), "fish-bone[component_id='1']");
  component.registerChild(new Bed({ name: 'two' }), "fish-bone[component_id='2']");
  component.registerChild([{ comp: new Bed({ name: 'row 2' }) }], 'tbody[data-rows]');
  component.registerChild(new Bed({ name: 'nowhere' }), 'no-such-tag');
  log = [];
  document.body.append(component.render());
  expect(beds()).toEqual(['two', 'one', 'row 1', 'row 2']);
  expect(log.filter(entry => entry.startsWith('draw'))).toEqual([
    'draw row 1',
    'draw one',
    'draw two',
    'draw row 2',
  ]);
  expect(document.querySelectorAll('tbody li')).toHaveLength(2);
  expect(document.querySelector('voice-button')?.getBoundingClientRect().height).toBe(0);
});

test('children are visited from the last to the first, and can be taken out', () => {
  const component = new Ward();
  const [a, b, c] = ['a', 'b', 'c'].map(name => new Bed({ name }));
  if (!a || !b || !c) return;
  component.registerChild([{ comp: a }, { comp: b }], 'bed-rows');
  component.registerChild(c, 'voice-button');
  const visit = () => {
    const seen: string[] = [];
    component.eachChildComponent((child, place) =>
      seen.push(`${place} ${child === a ? 'a' : child === b ? 'b' : 'c'}`),
    );
    return seen;
  };
  expect(visit()).toEqual(['voice-button c', 'bed-rows b', 'bed-rows a']);

  log = [];
  component.eachChildComponent((child, _place, remove) => {
    if (child === c) remove(false);
    if (child === b) remove();
    return child !== b;
  });
  expect(log).toEqual(['end b']);
  expect(visit()).toEqual(['bed-rows a']);
  c.destroy();
  expect(log).toEqual(['end b', 'end c']);
});

test("a child that shares its parent's record reaches the parent's bindings", async () => {
  const parent = new Ward({
    uiBindings: { 'shift.night': true },
    dataBindings: { note: rule },
  });
  const child = new Ward({ uiBindings: { name: true } }, parent.data);
  document.body.append(parent.render());
  log = [];
  child.data.note = 'From the child';
  expect(log).toEqual(['at once']);
  child.data.shift.night = true;
  await parent.whenReady();
  expect(shown('.night')).toBe('Night');
});

test('what a child writes at once, from a kept answer, reaches its owner like a late one', async () => {
  class Labs extends ComponentBase<WardData> {
    override _init(): void {
      this.data.note = 'K 2.9';
    }
    override _render(): HTMLElement {
      return document.createElement('p');
    }
  }
  class Chart extends Ward {
    override _render(): HTMLElement {
      const element = super._render();
      this.fillSlot(element, 'voice-button', () => {
        const labs = new Labs('Labs', { templates: {} }, app, this.data);
        labs.init();
        return labs;
      });
      return element;
    }
  }
  const chart = new Chart({ uiBindings: { note: ['.note'] }, dataBindings: { note: rule } });
  document.body.append(chart.render());
  await chart.whenReady();
  expect([shown('.note'), log.filter(entry => entry === 'at once').length]).toEqual(['K 2.9', 1]);
});

test('what is drawn from an unnoticed write is followed like the rest', async () => {
  const component = new Ward({ uiBindings: { 'shift.night': true } });
  const shift = { night: false };
  component._data.shift = shift;
  document.body.append(component.render());
  observable(shift).night = true;
  await component.whenReady();
  expect(shown('.night')).toBe('Night');
});

test('a parent is ready when its children are, or have failed', async () => {
  const parent = new Ward();
  const child = new Ward({ initList: [{ method: '_first' }] });
  const other = new Ward({ initList: [{ method: '_first' }] });
  parent.registerChild(child, 'voice-button');
  parent.registerChild([{ comp: other }], '.beds');
  parent.render();
  let ready = false;
  const waiting = parent.whenReady().then(() => {
    ready = true;
  });
  child.ends.first?.reject('timeout');
  await expect(child.whenReady()).rejects.toBe('timeout');
  expect(ready).toBe(false);
  other.ends.first?.resolve();
  await waiting;
  expect(parent.isReady()).toBe(true);
});

test('a component that cannot be drawn is reported and harms none around it', async () => {
  const parent = new Ward();
  const broken = new Ward({ templates: {} });
  parent.registerChild(broken, 'voice-button');
  const messages = await reported(() => document.body.append(parent.render()));
  expect(messages).toEqual([expect.stringContaining('Ward has no template ward')]);
  expect(shown('h2')).toBe('ICU');
  await parent.whenReady();
  await expect(broken.whenReady()).rejects.toThrow('no template');

  broken.addTemplate('ward', '<i>Mended</i>');
  parent.render();
  expect(parent.jqDom.querySelector('i')?.textContent).toBe('Mended');
});

test('a component that writes its data while it renders is told, and draws once', () => {
  const complaint = vi.spyOn(console, 'error').mockImplementation(() => {});
  class Hasty extends Ward {
    override _render(): HTMLElement {
      this.data.note += '!';
      return super._render();
    }
  }
  new Hasty({ uiBindings: { note: true } }).render();
  expect(complaint.mock.calls).toEqual([['Ward changes its own note while it renders']]);
  complaint.mockRestore();
});

test('nothing reaches a destroyed component', async () => {
  const masks: string[] = [];
  const component = new Ward({
    initList: [{ method: '_first' }],
    dataBindings: { name: rule },
    showLoadMask: () => masks.push('show'),
    hideLoadMask: () => masks.push('hide'),
  });
  component.registerChild(new Bed({ name: 'child' }), 'bed-rows');
  document.body.append(component.render());
  const waiting = component.whenReady();
  component.timeout(() => log.push('late'), 0);
  component.timeout(() => log.push('never'), 0)();
  const { signal } = component;

  log = [];
  component.destroy();
  component.destroy();
  expect(log).toEqual(['destroy', 'end child']);
  expect(masks).toEqual(['show', 'hide']);
  expect(signal.aborted).toBe(true);
  expect(document.querySelector('section, .ui-page')).toBeNull();
  await expect(waiting).rejects.toThrow('gone');

  component.ends.first?.resolve();
  component.data.name = 'Late answer';
  component.timeout(() => log.push('later'), 0);
  component.render();
  await new Promise(resolve => setTimeout(resolve, 5));
  expect(log).toEqual(['destroy', 'end child']);
});

test('a step that ends its component ends all that would have followed', () => {
  const masks: string[] = [];
  class Closing extends Ward {
    override _atOnce(resolve: Resolve): void {
      resolve();
      this.destroy();
    }
  }
  new Closing({
    initList: [
      { method: '_atOnce', blocks: false },
      { method: '_first', blocks: false },
    ],
    showLoadMask: () => masks.push('show'),
    hideLoadMask: () => masks.push('hide'),
  });
  expect(log).toEqual(['destroy']);
  expect(masks).toEqual(['show', 'hide']);
});

test("components end with the user's session", () => {
  const component = new Ward({}, { beds: ['1'] });
  document.body.append(component.render());
  component.own(() => log.push('stop'));
  log = [];
  session.abort();
  expect(log).toEqual(['destroy', 'end 1', 'stop']);
  component.own(() => log.push('stop at once')); // what began before the end may come after it
  expect(log.at(-1)).toBe('stop at once');
  expect(document.querySelector('section, .ui-page')).toBeNull();
});

test('the timers of a component that nobody has drawn end with the session too', async () => {
  const opener = new Ward();
  opener.timeout(() => log.push('late'), 0);
  session.abort();
  await new Promise(resolve => setTimeout(resolve, 5));
  expect(log).toEqual(['init']);
});

test('a page that is drawn afresh takes its old place on the way back', async () => {
  const replaceWith = vi.fn();
  Object.assign(app, { replaceWith });
  class Page extends ComponentBase<{ title: string }> {
    override _render(): HTMLElement {
      return this.renderTemplate('page', this._data);
    }
  }
  const templates = { page: '<div class="ui-page">{{title}}</div>' };
  const page = new Page('Page', { templates, uiBindings: { title: true } }, app, { title: 'One' });
  const old = page.render();
  page.data.title = 'Two';
  await page.whenReady();
  expect(replaceWith.mock.calls).toEqual([[old, page.jqDom]]);
});

test('the loading page has a way back that ends the component', () => {
  const goBack = vi.fn();
  Object.assign(app, { goBack });
  const component = new Ward({ initList: [{ method: '_first' }], loadingTemplate: loadingPage });
  document.body.append(component.render());
  component.ends.first?.reject('timeout');
  document.querySelector<HTMLElement>('[aria-label="Back"]')?.click();
  expect(goBack).toHaveBeenCalledOnce();
  expect(log.at(-1)).toBe('destroy');
  expect(document.querySelector('section, .ui-page')).toBeNull();
});
