import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { dialogPage } from './dialogPage';
import { markup } from './Markup';
import { pages } from './Pages';
import { openPopup } from './Popup';
import { SidePanel } from './SidePanel';
import './index';

function makePage(name: string): HTMLElement {
  return markup`
    <div>
      <header class="ui-header"><h1>${name}</h1></header>
      <main class="ui-content" style="height: 3000px"><button>Open ${name}</button></main>
      <footer class="ui-footer">Foot of ${name}</footer>
    </div>`.toElement();
}

const visiblePages = () => [...document.querySelectorAll('.ui-page')].filter(page => page.checkVisibility());

afterEach(() => {
  for (const page of document.querySelectorAll('.ui-page')) page.remove();
});

test('changes in one turn end on the page shown last, and each tells of itself once', async () => {
  const [first, second, third] = [makePage('first'), makePage('second'), makePage('third')];
  const told: string[] = [];
  const show = (page: HTMLElement, name: string) =>
    pages.show(page, {
      onBegin: () => told.push(`${name} begins`),
      onShown: () => told.push(`${name} shown`),
    });

  show(first, 'first');
  expect(pages.active).toBe(first);
  show(second, 'second');
  show(third, 'third');
  expect(pages.active).toBe(third);
  expect(visiblePages()).toEqual([third]);
  expect(first.isConnected && second.isConnected).toBe(true);
  expect(told).not.toContain('third shown');
  await expect.poll(() => told).toContain('third shown');
  expect(told).toEqual([
    'first begins',
    'first shown',
    'second begins',
    'second shown',
    'third begins',
    'third shown',
  ]);
});

test('a page that opens another while it begins gives way to it', async () => {
  const [first, second] = [makePage('first'), makePage('second')];
  const onShown = vi.fn();
  pages.show(first, { onBegin: () => pages.show(second, { onShown }), onShown });
  expect(visiblePages()).toEqual([second]);
  await expect.poll(() => onShown.mock.calls.length).toBe(2);
  expect(pages.active).toBe(second);
});

test('neither a removed page nor a fault in a callback stops the next change', async () => {
  const reported = vi.spyOn(window, 'reportError').mockImplementation(() => {});
  const [first, second] = [makePage('first'), makePage('second')];
  const onShown = vi.fn();
  pages.show(first, {
    onBegin: () => {
      throw new Error('a fault');
    },
    onShown,
  });
  first.remove();
  pages.show(second, { transition: 'none', onShown });
  expect(visiblePages()).toEqual([second]);
  await expect.poll(() => onShown.mock.calls.length).toBe(2);
  expect(reported).toHaveBeenCalledOnce();
  reported.mockRestore();
});

test('header and footer stay in view while the document scrolls', () => {
  const page = makePage('long');
  pages.show(page, { transition: 'none' });
  scrollTo(0, 1500);
  expect(scrollY).toBe(1500);
  expect(page.querySelector('header')?.getBoundingClientRect().top).toBe(0);
  expect(page.querySelector('footer')?.getBoundingClientRect().bottom).toBe(innerHeight);
});

test('the keyboard goes on at the heading, and on the way back where it was', async () => {
  const [first, second] = [makePage('first'), makePage('second')];
  pages.show(first);
  await expect.poll(() => document.activeElement?.textContent).toBe('first');
  await userEvent.keyboard('{Tab}');
  expect(document.activeElement?.textContent).toBe('Open first');
  pages.show(second);
  await expect.poll(() => document.activeElement?.textContent).toBe('second');
  pages.show(first, { transition: 'back' });
  await expect.poll(() => document.activeElement?.textContent).toBe('Open first');

  const third = makePage('third');
  pages.show(third);
  await expect.poll(() => document.activeElement?.textContent).toBe('third');
  await userEvent.keyboard('{Tab}');
  const panel = new SidePanel(markup`<div><button>About</button></div>`.toElement(), { side: 'left' });
  panel.open();
  pages.show(second);
  await expect.poll(() => document.activeElement?.textContent).toBe('second');
  pages.show(third, { transition: 'back' });
  await expect.poll(() => document.activeElement?.textContent).toBe('Open third');
  panel.dispose();
});

test('the keyboard goes on at the heading of a page that has loaded before the next frame', async () => {
  const [list, loading, full] = [makePage('list'), makePage('loading'), makePage('full')];
  pages.show(list, { transition: 'none' });
  list.querySelector('button')?.focus();
  pages.show(loading);
  loading.replaceWith(full);
  pages.show(full, { transition: 'none' });
  await expect.poll(() => document.activeElement).toBe(full.querySelector('h1'));
});

test('Escape closes what is open on a page, then the page if it is a dialog, and leaves no other', async () => {
  const dialog = dialogPage({ title: 'Options' }, 'Text');
  const closed = vi.fn();
  dialog.querySelector('[data-close]')?.addEventListener('click', closed);
  const keepOpen = (press: Event) => press.preventDefault();
  dialog.addEventListener('backkey', keepOpen, { once: true });
  pages.show(dialog, { transition: 'none' });
  await userEvent.keyboard('{Escape}');
  expect(closed).not.toHaveBeenCalled();
  await userEvent.keyboard('{Escape}');
  expect(closed).toHaveBeenCalledOnce();

  const popup = openPopup(markup`<p>Saved</p>`.toElement());
  await userEvent.keyboard('{Escape}');
  expect(closed, 'a popup closes alone').toHaveBeenCalledOnce();
  popup.close();
});
