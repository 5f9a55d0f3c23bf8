import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import { dialogPage } from './dialogPage';
import { openLayer } from './Layer';
import { markup } from './Markup';
import { pages } from './Pages';
import { openPopup } from './Popup';
import { SidePanel } from './SidePanel';
import { closeInsideToasts, closeToast, showToast } from './Toast';
import './index';

const toasts = () => [...document.querySelectorAll('.ui-toast-text')].map(toast => toast.textContent);

afterEach(() => vi.useRealTimers());

test('a tap on a toast that has just gone by itself hits nothing beneath', () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const beneath = markup`<button type="button" style="position: fixed; inset: 0">Add Pt</button>`.toElement();
  document.body.append(beneath);
  onTestFinished(() => beneath.remove());
  showToast('Saved');
  const { x, y } = screen.getByText('Saved').element().getBoundingClientRect();
  vi.advanceTimersByTime(4000);
  expect(toasts()).toEqual([]);
  expect(document.elementFromPoint(x, y)).not.toBe(beneath);
  vi.advanceTimersByTime(300);
  expect(document.elementFromPoint(x, y)).toBe(beneath);
});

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

test('what has to be read of a failure goes once the same is done', () => {
  showToast('Not co-signed: Lasix', { kind: 'error', untilRead: true, about: 'order 1' });
  showToast('Not co-signed: Heparin', { kind: 'error', untilRead: true, about: 'order 2' });
  showToast('Co-signed: Lasix', { kind: 'success', about: 'order 1' });
  closeToast();
  expect(toasts()).toEqual(['Not co-signed: Heparin']);
  screen
    .getByRole('button', { name: 'Close' })
    .element()
    .dispatchEvent(new MouseEvent('click', { bubbles: true }));
  expect(toasts()).toEqual([]);
});

test('news waits for what tells of the own work, and comes back when that comes too soon after it', () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  showToast('Not sent: "Lasix"', { kind: 'error', untilRead: true });
  showToast('Failed to acknowledge', { kind: 'error' });
  showToast('Ashgrove: Hello', { isNews: true });
  showToast('New result', { isNews: true });
  expect(toasts()).toEqual(['Failed to acknowledge']);
  closeToast();
  expect(toasts()).toEqual(['New result']);
  closeToast();
  vi.advanceTimersByTime(200);
  showToast('Acknowledged', { kind: 'success' });
  expect(toasts()).toEqual(['Acknowledged']);
  vi.advanceTimersByTime(4000);
  expect(toasts()).toEqual(['New result']);
  vi.advanceTimersByTime(3000);
  showToast('Saved', { kind: 'success' });
  vi.advanceTimersByTime(4000);
  expect(toasts()).toEqual(['Not sent: "Lasix"']);
  closeInsideToasts();
});

test('over the tools of a list its paragraphs are one text, with blanks between', () => {
  const page =
    markup`<div class="ui-page"><header class="ui-header"><h1 class="ui-unseen">Inbox</h1></header></div>`.toElement();
  onTestFinished(() => page.remove());
  pages.show(page, { transition: 'none' });
  showToast(markup`<p>Progress Note</p><p>Reviewed</p>`);
  const [first, second] = document.querySelectorAll('.ui-toast-text p');
  const end = document.createRange();
  end.selectNodeContents(first ?? page);
  const gap = (second?.getBoundingClientRect().left ?? 0) - end.getBoundingClientRect().right;
  expect(gap).toBeGreaterThan(2);
  closeToast();
});

test('a failure that came while nobody could read it waits for its reader, also after a lock', () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  const turn = (isHidden: boolean) => {
    vi.spyOn(document, 'hidden', 'get').mockReturnValue(isHidden);
    document.dispatchEvent(new Event('visibilitychange'));
  };
  onTestFinished(() => void vi.restoreAllMocks());
  turn(true);
  showToast('Failed to acknowledge', { kind: 'error' });
  vi.advanceTimersByTime(60_000);
  turn(false);
  const comeBack = closeInsideToasts();
  expect(toasts()).toEqual([]);
  comeBack();
  expect(toasts()).toEqual(['Failed to acknowledge']);
  vi.advanceTimersByTime(3000);
  closeInsideToasts()();
  expect(toasts()).toEqual([]);
});

test.each([
  ['while the password is asked for', 0],
  ['just before that', 500],
])('a failure that came %s is told after the next sign-in', (_when, before) => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  const [work, signIn] = [markup`<div></div>`, markup`<div data-outside></div>`].map(it => it.toElement());
  if (!work || !signIn) throw new Error('No pages');
  onTestFinished(() => {
    for (const page of [work, signIn]) page.remove();
  });
  pages.show(before ? work : signIn, { transition: 'none' });
  showToast('Failed to acknowledge', { kind: 'error' });
  vi.advanceTimersByTime(before);
  pages.show(signIn, { transition: 'forward' });
  vi.advanceTimersByTime(60_000);
  const comeBack = closeInsideToasts();
  pages.show(work, { transition: 'back' });
  comeBack();
  expect(toasts()).toEqual(['Failed to acknowledge']);
  closeToast();
});

test('a failure that nobody has had time to read comes back after what has to be read', async () => {
  showToast('Failed to acknowledge', { kind: 'error' });
  showToast('Lost: Order', { kind: 'warning', untilRead: true });
  await userEvent.click(screen.getByRole('button', { name: 'Close' }));
  expect(toasts()).toEqual(['Failed to acknowledge']);
  closeToast();
});

test('a failure is read out when it comes, and not again when a layer closes', () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const dialog = document.createElement('dialog');
  document.body.append(dialog);
  onTestFinished(() => dialog.remove());
  const close = openLayer(dialog, () => {});
  showToast('Failed to save', { kind: 'error' });
  expect(screen.getByRole('alert').elements()).toHaveLength(1);
  vi.advanceTimersByTime(1500);
  close();
  expect(toasts()).toEqual(['Failed to save']);
  expect(screen.getByRole('alert').elements()).toEqual([]);
  closeToast();
});

test('a toast leaves names and values in sight, in a list and on a page of a few lines', () => {
  const show = (header: string, rows: number) => {
    const page = markup`
      <div class="ui-page"><header class="ui-header"><h1 class="${header}">Whose</h1></header>
        <main class="ui-content">${Array.from({ length: rows }, (_, row) => markup`<p>Potassium ${row}</p>`)}</main>
        <footer class="ui-footer">Save</footer></div>`.toElement();
    onTestFinished(() => page.remove());
    pages.show(page, { transition: 'none' });
    showToast('Somebody else has changed this meanwhile. Save again to keep what you have written.');
    const edges = (selector: string) => document.querySelector(selector)?.getBoundingClientRect();
    const toast = edges('.ui-toast');
    closeToast();
    return { toast, first: edges('main p'), footer: edges('.ui-active footer') };
  };
  for (const [header, rows] of [
    ['ui-unseen', 100],
    ['', 2],
  ] as const) {
    const { toast, first, footer } = show(header, rows);
    expect(toast?.top).toBeGreaterThan(first?.bottom ?? Number.NaN);
    expect(toast?.bottom).toBeLessThan(footer?.top ?? Number.NaN);
  }
});

test.each([
  { state: 'hidden', leave: (footer: HTMLElement) => footer.toggleAttribute('hidden', true) },
  { state: 'gone', leave: (footer: HTMLElement) => footer.remove() },
])('a toast stands on the screen, also when the footer is $state', ({ leave }) => {
  const footer = markup`<footer class="ui-footer">Save</footer>`.toElement();
  const page = markup`
    <div class="ui-page"><header class="ui-header"><h1>Whose</h1></header>
      <main class="ui-content"><p>Potassium</p></main><div></div></div>`.toElement();
  page.lastElementChild?.append(footer);
  onTestFinished(() => page.remove());
  pages.show(page, { transition: 'none' });
  leave(footer);
  showToast('No mobile messaging');
  const { top, bottom } = screen.getByText('No mobile messaging').element().getBoundingClientRect();
  closeToast();
  expect(top).toBeGreaterThan(0);
  expect(bottom).toBeLessThan(innerHeight);
});

test('a toast leaves free what its teller brings into sight, also at the end of the page', async () => {
  const page = markup`
    <div class="ui-page"><header class="ui-header"><h1>Whose</h1></header>
      <main class="ui-content">${Array.from({ length: 100 }, (_, row) => markup`<p>Row ${row}</p>`)}<p>Both texts</p></main></div>`.toElement();
  onTestFinished(() => page.remove());
  pages.show(page, { transition: 'none' });
  await new Promise(resolve => setTimeout(resolve, 100));
  showToast('Somebody else has changed this meanwhile.');
  const both = screen.getByText('Both texts').element();
  both.scrollIntoView({ block: 'center' });
  const bottom = () => document.querySelector('.ui-toast')?.getBoundingClientRect().bottom;
  await expect.poll(bottom).toBeLessThan(both.getBoundingClientRect().top);
  closeToast();
});

test('a toast keeps off the row that it tells of, and off what stands above the footer', async () => {
  const page = markup`
    <div class="ui-page"><header class="ui-header"><h1 class="ui-unseen">Inbox</h1></header>
      <main class="ui-content"><ul>${Array.from({ length: 50 }, (_, row) => markup`<li style="height: 60px"><button type="button">Row ${row}</button></li>`)}</ul>
        <div class="ui-above-footer"><button type="button" style="height: 50px">Critical results</button></div></main>
      <footer class="ui-footer">Footer</footer></div>`.toElement();
  onTestFinished(() => page.remove());
  pages.show(page, { transition: 'none' });
  const edges = (element?: Element | null) => element?.getBoundingClientRect() ?? new DOMRect();
  const toast = () => edges(document.querySelector('.ui-toast'));
  scrollTo(0, 0);
  const footer = edges(page.querySelector('footer')).top;
  await expect.poll(() => edges(page.querySelector('.ui-above-footer')).bottom).toBe(footer);
  const above = footer - 50;
  const lowest = [...page.querySelectorAll('li')].findLast(row => edges(row).bottom < above);
  const text = 'Muted. You will still receive the item in your mobile inbox for review, but no alert.';
  showToast(text);
  expect(toast().bottom).toBeLessThanOrEqual(above);
  expect(toast().bottom).toBeGreaterThan(above - 20);
  closeToast();
  lowest?.querySelector('button')?.focus({ preventScroll: true });
  showToast(text);
  expect(toast().bottom).toBeLessThan(edges(lowest).top);
  closeToast();
});

test('where there is no room for it, a toast covers what its reader knows, not what has come', () => {
  const page = markup`
    <div class="ui-page"><header class="ui-header"><h1>Whose</h1></header>
      <main class="ui-content"><textarea style="height: 45vh">Ask the son</textarea><p class="ui-in-sight" style="height: 42vh">Latex allergy</p></main></div>`.toElement();
  onTestFinished(() => page.remove());
  pages.show(page, { transition: 'none' });
  scrollTo(0, 0);
  page.querySelector('textarea')?.focus({ preventScroll: true });
  showToast('Somebody else has changed this meanwhile. Save again to keep what you have written.');
  const theirs = screen.getByText('Latex allergy').element().getBoundingClientRect();
  expect(document.querySelector('.ui-toast')?.getBoundingClientRect().bottom).toBeLessThan(theirs.top);
  closeToast();
});

test('a toast leaves the answers of a page free that has slid in beneath it', async () => {
  const page = dialogPage(
    { title: 'Set your unlock PIN' },
    markup`<input aria-label="PIN" />${Array.from({ length: 16 }, () => markup`<p>You can use it to unlock the app.</p>`)}
      <div class="ui-buttons"><button type="button" class="ui-button">Save</button></div>`,
  );
  onTestFinished(() => page.remove());
  showToast('Your account is active.', { kind: 'success' });
  pages.show(page);
  await expect.poll(() => page.matches('.ui-forward')).toBe(false);
  const save = screen.getByRole('button', { name: 'Save' }).element().getBoundingClientRect();
  const bottom = () => document.querySelector('.ui-toast')?.getBoundingClientRect().bottom;
  await expect.poll(bottom).toBeLessThanOrEqual(save.top);
  closeToast();
});

test('a toast over a list of choices leaves the way on from them free', async () => {
  const popup = openPopup(
    markup`<div><p style="height: 76vh">Medicine</p><div class="ui-buttons" style="position: sticky; bottom: 0"><button type="button">Done</button></div></div>`.toElement(),
    { menu: true },
  );
  const box = document.querySelector<HTMLElement>('.ui-popup');
  box?.style.setProperty('margin-block-end', '20px'); // at its field, which is not at the lower edge
  await Promise.allSettled(document.getAnimations().map(({ finished }) => finished));
  showToast('Please select one or more services before loading the patient list. '.repeat(6), {
    kind: 'error',
  });
  const done = screen.getByRole('button', { name: 'Done' }).element();
  const bottom = () => document.querySelector('.ui-toast')?.getBoundingClientRect().bottom;
  await expect.poll(bottom).toBeLessThanOrEqual(done.getBoundingClientRect().top);
  popup.close();
  closeToast();
});

test('a toast over a popup as high as the screen leaves its buttons to the thumb', async () => {
  const popup = openPopup(
    markup`<div><h2>ABERNALD</h2><p style="height: 3000px"></p><div class="ui-buttons" style="position: sticky; bottom: 0"><button type="button">Acknowledge</button></div></div>`.toElement(),
  );
  showToast('New result', { isNews: true });
  const bottom = () => document.querySelector('.ui-toast')?.getBoundingClientRect().bottom;
  const button = screen.getByRole('button', { name: 'Acknowledge' }).element();
  await expect.poll(bottom).toBeLessThanOrEqual(button.getBoundingClientRect().top);
  popup.close();
  closeInsideToasts();
});

test('a toast over a popup leaves free whose it is, also of a patient who could not be loaded', async () => {
  const popup = openPopup(
    markup`<div><p class="ui-in-sight">ABERNALD</p><p style="height: 3000px"></p><h3>Actions</h3></div>`.toElement(),
  );
  showToast('Failed to retrieve encounter info.', { kind: 'error' });
  const top = () => document.querySelector('.ui-toast')?.getBoundingClientRect().top;
  const name = screen.getByText('ABERNALD').element();
  await expect.poll(top).toBeGreaterThan(name.getBoundingClientRect().bottom);
  popup.close();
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
  await expect.poll(() => topOf(toast())).toBeLessThan(50);
  popup.close();
  await expect.poll(() => topOf(toast())).toBeGreaterThanOrEqual(150);
  const long = openPopup(markup`<div><h2>ABERNALD</h2><p style="height: 3000px"></p></div>`.toElement());
  const name = screen.getByText('ABERNALD').element();
  await expect.poll(() => topOf(toast())).toBeGreaterThan(name.getBoundingClientRect().bottom);
  long.close();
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
  showToast('BIRCHLEY signed out.', { kind: 'success' });
  vi.advanceTimersByTime(1500);
  const panel = new SidePanel(markup`<button>Log Out</button>`.toElement(), { side: 'left' });
  panel.open();
  expect(toasts()).toEqual([]);
  panel.dispose();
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
