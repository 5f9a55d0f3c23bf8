import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ComponentBase } from '../../framework';
import type { Phone } from '../../phone';
import { loadMask, markup, pages } from '../../ui';
import { DAXELMobile } from '../DAXELMobile';

let app: DAXELMobile;
const exitApp = vi.fn();

beforeEach(() => {
  app = new DAXELMobile('https://registration.example.org', '4.10.0', '', '');
  window.DAXELShell = { exitApp } as Partial<Phone> as Phone;
  exitApp.mockReset();
  pages.show(page('sign-in'), { transition: 'none' });
});

afterEach(() => {
  app.endSession();
  delete window.DAXELShell;
});

/** A page two screens high. */
function page(name: string): HTMLElement {
  return markup`
    <div class="ui-page" id="${name}" location_hash="at/${name}"><div style="height: 2000px"><h1>${name}</h1></div></div>
  `.toElement();
}

const onScreen = () =>
  [...document.querySelectorAll('.ui-page')].filter(p => p.checkVisibility()).map(p => p.id);
const inDocument = () => [...document.querySelectorAll('.ui-page')].map(p => p.id).sort();
const recorded = () => app.pageHistory.map(entry => entry.page.id);

test('after a way back the address names no page that was left', () => {
  app.openPage(page('list'));
  app.openPage(markup`<div class="ui-page">A question</div>`.toElement());
  app.openPage(page('thread'), null, true);
  expect(location.hash).toBe('#at/thread');
  app.goBack();
  expect(location.hash).toBe('#at/list');
});

test('going back shows the page below as it was left', () => {
  const goneBack = vi.fn();
  app.openPage(page('list'));
  scrollTo(0, 300);
  app.openPage(page('form'), goneBack, true);
  expect([onScreen(), scrollY, location.hash]).toEqual([['form'], 0, '#at/form']);

  app.goBack();
  expect([onScreen(), scrollY, location.hash]).toEqual([['list'], 300, '#at/list']);
  expect(goneBack).toHaveBeenCalledOnce();
  expect(inDocument()).toEqual(['list', 'sign-in']);
  expect(exitApp).not.toHaveBeenCalled();
});

test('back on the last page leaves the app, and never leads to a page from before the sign-in', () => {
  app.openPage(page('pin'));
  app.resetHistory();
  expect(inDocument()).toEqual([]);
  app.openPage(page('list'));
  expect(recorded()).toEqual(['list']);
  app.goBack();
  expect(exitApp).toHaveBeenCalledOnce();
  expect(onScreen()).toEqual(['list']);
});

test('going back several pages at once runs what each of them asked for, last page first', () => {
  const ran: string[] = [];
  const list = page('list');
  app.openPage(list, () => ran.push('list'));
  app.openPage(page('patient'), () => ran.push('patient'));
  app.openPage(page('form'), () => {
    ran.push('form');
    throw new Error('broken');
  });
  app.openPage(page('picker'), () => ran.push('picker'), true);
  const report = vi.fn((event: Event) => event.preventDefault());
  addEventListener('error', report, { once: true });
  app.goBack(list);
  expect(report).toHaveBeenCalledOnce();
  expect(ran).toEqual(['picker', 'form', 'patient', 'list']);
  expect(recorded()).toEqual(['sign-in', 'list']);
  expect(onScreen()).toEqual(['list']);
  expect(inDocument()).not.toContain('picker');

  app.goBack(list);
  expect(ran).toHaveLength(4);
  expect(recorded()).toEqual(['sign-in', 'list']);
});

const back = () => app.goBack();
const open = () => app.openPage(page('next'), null, true);
const openAgain = (form: HTMLElement) => app.openPage(form);

test.each([
  { name: 'back, then open', changes: [back, open], way: ['list', 'menu', 'next'], left: ['form'] },
  { name: 'open, then back', changes: [open, back], way: ['list', 'menu', 'form'], left: [] },
  { name: 'two backs', changes: [back, back], way: ['list'], left: ['form', 'menu'] },
  {
    name: 'back, then the same page',
    changes: [back, openAgain],
    way: ['list', 'menu', 'form'],
    left: ['form'],
  },
])('in one turn, $name end on the page asked for last', async ({ changes, way, left }) => {
  const ran: string[] = [];
  const form = page('form');
  app.openPage(page('list'));
  app.openPage(page('menu'), () => ran.push('menu'), true);
  app.openPage(form, () => ran.push('form'), true);
  for (const change of changes) change(form);
  await vi.waitFor(() => expect(document.querySelector('.ui-forward, .ui-back')).toBeNull());
  expect(onScreen()).toEqual(way.slice(-1));
  expect(recorded()).toEqual(['sign-in', ...way]);
  expect(inDocument()).toEqual(['sign-in', ...way].sort());
  expect(ran).toEqual(left);
});

test('a go-back function may open a page itself', () => {
  app.openPage(page('list'));
  app.openPage(page('form'), () => app.openPage(page('result')), true);
  app.goBack();
  expect(onScreen()).toEqual(['result']);
  expect(location.hash).toBe('#at/result');
  expect(recorded()).toEqual(['sign-in', 'list', 'result']);
});

test('a page that others took off the way back, or that was never on it, leaves the document', async () => {
  app.openPage(page('list'));
  app.openPage(page('team'), null, true);
  app.pageHistory.pop();
  app.openPage(page('handoff'));
  await vi.waitFor(() => expect(inDocument()).toEqual(['handoff', 'list', 'sign-in']));

  app.openPage(page('notice'), null, true, false);
  expect(recorded()).toEqual(['sign-in', 'list', 'handoff']);
  app.goBack();
  expect(onScreen()).toEqual(['handoff']);
  expect(inDocument()).not.toContain('notice');
});

test('a page that is closed from beneath others takes nobody elsewhere', () => {
  const form = page('form');
  app.openPage(page('list'));
  app.openPage(form, null, true);
  app.openPage(page('message'));
  app.closePage(form);
  app.closePage(form);
  expect(onScreen()).toEqual(['message']);
  expect(recorded()).toEqual(['sign-in', 'list', 'message']);
  expect(inDocument()).not.toContain('form');
});

test('the masks of a page decide whether it is covered', () => {
  const [list, message] = [page('list'), page('message')];
  app.openPage(list);
  const uncover = app.showLoad();
  app.showLoad(message);
  app.openPage(message);
  expect([loadMask.isShown, app.isLoading]).toEqual([true, true]);
  app.hideLoad();
  expect([loadMask.isShown, app.isLoading]).toEqual([false, false]);

  app.openPage(page('dialog'), null, true);
  expect([loadMask.isShown, app.isLoading]).toEqual([false, false]);
  app.goBack(list);
  expect([loadMask.isShown, app.isLoading]).toEqual([true, true]);
  app.openPage(message);
  uncover();
  uncover();
  expect(loadMask.count(list)).toBe(0);
});

test('a component puts its full page in the place of its loading page', () => {
  const [loading, full, fresh, goneBack] = [page('loading'), page('full'), page('fresh'), vi.fn()];
  app.openPage(page('list'));
  app.openPage(loading);
  const uncover = app.showLoad();
  loading.replaceWith(full);
  app.replaceWith(loading, full);
  app.replaceWith(loading, full, goneBack, true);
  expect([onScreen(), inDocument()]).toEqual([['full'], ['full', 'list', 'sign-in']]);
  expect(location.hash).toBe('#at/full');
  expect(loadMask.isShown).toBe(true);
  uncover();
  expect(loadMask.isShown).toBe(false);

  scrollTo(0, 200);
  app.openPage(page('viewer'), null, true);
  app.replaceWith(full, fresh);
  expect([onScreen(), location.hash]).toEqual([['viewer'], '#at/viewer']);
  app.goBack();
  expect([onScreen(), scrollY]).toEqual([['fresh'], 200]);

  app.openPage(page('viewer'), null, true);
  app.goBack(loading);
  expect(onScreen()).toEqual(['fresh']);
  goneBack.mockClear();
  app.goBack();
  expect(goneBack).toHaveBeenCalledOnce();
  expect([onScreen(), inDocument()]).toEqual([['list'], ['list', 'sign-in']]);
});

test('what was typed is handed over while its page is still on screen', async () => {
  const savedOn: (string | undefined)[] = [];
  app.openPage(page('list'));
  const form = page('form');
  const field = markup`<input aria-label="Note">`.toElement();
  field.addEventListener('change', () => savedOn.push(pages.active?.id));
  form.prepend(field);
  app.openPage(form, null, true);
  await userEvent.type(field, 'K 2.9');
  app.goBack();
  expect(savedOn).toEqual(['form']);
});

test('who writes goes on when the first letter has the whole page drawn afresh', async () => {
  class Note extends ComponentBase<{ text: string }> {
    override _render(): HTMLElement {
      const element = this.renderTemplate('note', this._data);
      const field = element.querySelector('textarea');
      field?.addEventListener('input', () => {
        this.data.text = field.value;
      });
      return element;
    }
  }
  const templates = {
    note: '<div class="ui-page"><h1>Note</h1><p style="height: 2000px"></p><textarea>{{text}}</textarea>{{#text}}<footer>Save</footer>{{/text}}</div>',
  };
  const note = new Note('Note', { templates, uiBindings: { text: true } }, app, { text: '' });
  note.init();
  app.openPage(note.render(), null, true);
  await userEvent.type(pages.active?.querySelector('textarea') ?? document.body, 'NPO from 6');
  expect(scrollY).toBeGreaterThan(1000);
  expect(pages.active?.textContent).toBe('NoteNPO from 6Save');
  expect(document.querySelector('textarea:focus')).toHaveValue('NPO from 6');
});
