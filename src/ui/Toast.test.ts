import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import { openLayer } from './Layer';
import { markup } from './Markup';
import { pages } from './Pages';
import { openPopup } from './Popup';
import { closeInsideToasts, closeToast, showToast } from './Toast';
import './index';

const toasts = () => [...document.querySelectorAll('.ui-toast-text')].map(toast => toast.textContent);

afterEach(() => vi.useRealTimers());

test('one toast at a time, each for its own time', () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  showToast('Saved', { kind: 'success' });
  vi.advanceTimersByTime(3_000);
  showToast(markup`<p><b>Failed</b></p>`, { kind: 'error', timeout: 2_000 });
  expect(toasts()).toEqual(['Failed']);
  vi.advanceTimersByTime(1_999);
  expect(toasts()).toEqual(['Failed']);
  vi.advanceTimersByTime(1);
  expect(toasts()).toEqual([]);
});

test('what has to be read comes back after others, until its button closes it', async () => {
  showToast('Not saved: "Latex allergy"', { kind: 'error', untilRead: true });
  showToast('Saved', { kind: 'success' });
  expect(toasts()).toEqual(['Saved']);
  closeToast();
  closeToast();
  await userEvent.click(screen.getByText('Latex allergy'));
  expect(toasts()).toEqual(['Not saved: "Latex allergy"']);
  await userEvent.click(screen.getByRole('button', { name: 'Close' }));
  expect(toasts()).toEqual([]);
});

test('what nobody has asked for takes no other toast away', () => {
  showToast('New result');
  showToast('Not marked as seen', { givesWay: true });
  expect(toasts()).toEqual(['New result']);
  closeToast();
  showToast('Not marked as seen', { givesWay: true });
  expect(toasts()).toEqual(['Not marked as seen']);
  showToast('New result');
  closeToast();
  closeToast();
});

test('a toast never hides whose page or popup it is, also of those that come after it', async () => {
  const topOf = (element: Element) => element.getBoundingClientRect().top;
  const toast = () => screen.getByText('New result').element().closest('.ui-toast') ?? document.body;
  const pageOf = (height: number) =>
    markup`<div class="ui-page"><header class="ui-header" style="${`height: ${height}px`}"></header></div>`.toElement();
  pages.show(pageOf(60), { transition: 'none' });
  showToast('New result');
  const page = pageOf(150);
  pages.show(page, { transition: 'none' });
  expect(topOf(toast())).toBeGreaterThanOrEqual(150);
  const popup = openPopup(markup`<h2>BIRCHLEY, TOMAS</h2>`.toElement(), { dim: true });
  expect(topOf(toast())).toBeLessThan(50);
  popup.close();
  expect(topOf(toast())).toBeGreaterThanOrEqual(150);
  closeToast();
  page.remove();
});

test('what is not urgent comes into a region that a screen reader knows by then', async () => {
  showToast('All changes saved', { kind: 'success' });
  const spoken: string[] = [];
  const region = screen.getByRole('status').element();
  const watcher = new MutationObserver(changes =>
    spoken.push(...changes.flatMap(({ addedNodes }) => [...addedNodes].map(node => node.textContent ?? ''))),
  );
  watcher.observe(region, { childList: true, subtree: true });
  await expect.poll(() => spoken).toEqual(['All changes saved']);
  watcher.disconnect();
  closeToast();
});

test('a tap on its words closes a toast and tells its owner once; its button only closes it', async () => {
  const onTap = vi.fn();
  showToast('Two <b>new</b> results', { onTap });
  await userEvent.click(screen.getByText('Two <b>new</b> results'));
  expect(toasts()).toEqual([]);
  expect(onTap).toHaveBeenCalledOnce();

  showToast('Give 5 mg?', { onTap });
  await userEvent.click(screen.getByRole('button', { name: 'Close' }));
  expect(toasts()).toEqual([]);
  expect(onTap).toHaveBeenCalledOnce();

  showToast('Give 5 mg?', { onTap });
  screen.getByRole('button', { name: 'Give 5 mg?' }).element().focus();
  await userEvent.keyboard('{Enter}');
  expect(onTap).toHaveBeenCalledTimes(2);
});

test('a toast goes to the top with what opens later; a report that looks like one stays where it is', () => {
  const report = markup`<div><p class="ui-toast">Report</p></div>`.toElement();
  const dialog = document.createElement('dialog');
  document.body.append(report, dialog);
  onTestFinished(() => {
    for (const element of [report, dialog]) element.remove();
  });
  showToast('Saved');
  const close = openLayer(dialog, () => {});
  expect(dialog.textContent).toContain('Saved');
  expect(report.textContent).toBe('Report');
  close();
  expect(dialog.textContent).toBe('');
  expect(toasts()).toEqual(['Saved']);
  closeToast();
});

test('a toast leaves the first entry of a list free, and whose page it is; what opens next has no use for what went well', () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const openPage = (heading: string) => {
    const page = markup`
      <div class="ui-page"><header class="ui-header">${markup`<h1 class="${heading}">Whose</h1>`}<button>Menu</button></header></div>`.toElement();
    onTestFinished(() => page.remove());
    pages.show(page, { transition: 'forward' });
    return page.querySelector('header')?.getBoundingClientRect().bottom ?? 0;
  };
  const top = () => document.querySelector('.ui-toast')?.getBoundingClientRect().top;
  openPage('ui-unseen');
  showToast('Order co-signed.', { kind: 'success' });
  expect(top()).toBeLessThan(10);
  expect(openPage('')).toBeLessThan(top() ?? 0);
  vi.advanceTimersByTime(1500);
  openPage('');
  expect(toasts()).toEqual([]);
  showToast('Result of BIRCHLEY acknowledged.', { kind: 'success' });
  vi.advanceTimersByTime(1500);
  openPopup(markup`<h2>ABERNALD</h2>`.toElement(), { dim: true }).close();
  expect(toasts()).toEqual([]);
  showToast('New result');
  vi.advanceTimersByTime(1500);
  openPage('');
  expect(toasts()).toEqual(['New result']);
  closeToast();
});

test('on a page that anybody may read only what is meant for it is shown, and the rest waits', () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const [work, signIn] = [markup`<div></div>`, markup`<div data-outside></div>`].map(it => it.toElement());
  if (!work || !signIn) throw new Error('No pages');
  onTestFinished(() => {
    for (const page of [work, signIn]) page.remove();
  });
  pages.show(work, { transition: 'none' });
  showToast('New result of BIRCHLEY');
  pages.show(signIn, { transition: 'forward' });
  expect(toasts()).toEqual([]);
  showToast('Order of ABERNALD rejected', { kind: 'success' });
  showToast('Wrong password', { kind: 'error', isOutside: true });
  expect(toasts()).toEqual(['Wrong password']);
  vi.advanceTimersByTime(4000);
  expect(toasts()).toEqual([]);
  pages.show(work, { transition: 'back' });
  expect(toasts()).toEqual(['Order of ABERNALD rejected']);
  vi.advanceTimersByTime(4000);
  expect(toasts()).toEqual(['New result of BIRCHLEY']);

  showToast('Wrong password', { isOutside: true });
  closeInsideToasts();
  expect(toasts()).toEqual(['Wrong password']);
  closeToast();
  expect(toasts()).toEqual([]);
});
