/*
 * Checks a SidePanel against the real page: where it stands, when it counts as open, and how it
 * gets on with popups and page changes. Each test gets a new panel over the same page beneath. The
 * two callbacks are shared, so they are reset after the panel is disposed of, and calls made on
 * the way out don't count in the next test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import { markup } from './Markup';
import { pages } from './Pages';
import { openPopup } from './Popup';
import { SidePanel } from './SidePanel';
import './index';

const beneath = markup`<div><main class="ui-content"><h1>Patients</h1></main></div>`.toElement();
const onOpened = vi.fn();
const onClosed = vi.fn();
let panel: SidePanel;

beforeEach(() => {
  pages.show(beneath, { transition: 'none' });
  const content = markup`<nav><button>Night team</button></nav>`.toElement();
  panel = new SidePanel(content, { side: 'right', label: 'Teams', onOpened, onClosed });
});

afterEach(() => {
  panel.dispose();
  vi.resetAllMocks();
});

test('a panel opens from its side and closes by a tap beside it', async () => {
  // A missing element would give undefined, not false: the content has to be in the document
  // already, only hidden.
  expect(screen.getByText('Night team').query()?.checkVisibility()).toBe(false);
  panel.toggle();
  panel.open();
  expect(onOpened).toHaveBeenCalledOnce();
  const right = (selector: string) => document.querySelector(selector)?.getBoundingClientRect().right;
  await expect.poll(() => right('.ui-panel')).toBe(right('dialog[open]'));

  // Measured from the dialog's corner; the panel is at the right, so a point near the left edge is
  // beside it.
  await userEvent.click(screen.getByRole('dialog'), { position: { x: 10, y: 400 } });
  expect(panel.isOpen).toBe(false);
  expect(onClosed).toHaveBeenCalledOnce();
  expect(document.documentElement.classList.contains('ui-locked')).toBe(false);
});

test('the title of a long panel stays in sight, and no row beneath its way out', () => {
  const rows = Array.from(
    { length: 60 },
    (_, row) => markup`<li><button type="button">Patient ${row}</button></li>`,
  );
  const content = markup`<div><h2>Select a Patient:</h2><ul>${rows}</ul></div>`.toElement();
  const long = new SidePanel(content, { side: 'left' });
  long.open();
  content.querySelector('li:last-child')?.scrollIntoView();
  const title = content.querySelector('h2')?.getBoundingClientRect() ?? new DOMRect();
  const wayOut = screen.getByRole('button', { name: 'Close' }).element().getBoundingClientRect();
  expect([title.top, wayOut.top]).toEqual([0, 0]);
  // If the title ended higher than the button, rows scrolling past would show beneath it. A
  // missing title has a bottom of 0 and fails here.
  expect(title.bottom).toBeGreaterThanOrEqual(wayOut.bottom);
  long.dispose();
});

test('a panel that is opened again at once stays open', async () => {
  panel.open();
  panel.close();
  const dialog = document.querySelector('dialog');
  // A dialog sends its `close` event later, as a task of its own. Listening before the panel
  // reopens makes sure that the late event of the first closing arrives while it is open again.
  const isTold = new Promise(resolve => dialog?.addEventListener('close', resolve, { once: true }));
  panel.open();
  await isTold;
  expect(panel.isOpen).toBe(true);
});

test('an open panel takes new content, and popups above it', async () => {
  panel.open();
  document.querySelector('.ui-panel > nav')?.replaceWith(markup`<nav>Day team</nav>`.toElement());
  await expect.element(screen.getByText('Day team')).toBeVisible();

  openPopup(markup`<p>Which role?</p>`.toElement());
  await userEvent.keyboard('{Escape}');
  await expect.element(screen.getByText('Which role?')).not.toBeInTheDocument();
  // Without a transition the page counts as redrawn, and the panel stays; the next `show` is a
  // real change of page and closes it.
  pages.show(markup`<div>Patients, drawn afresh</div>`.toElement(), { transition: 'none' });
  expect(panel.isOpen).toBe(true);
  pages.show(markup`<div>Inbox</div>`.toElement());
  expect(panel.isOpen).toBe(false);
  expect(onClosed).toHaveBeenCalledOnce();
});
