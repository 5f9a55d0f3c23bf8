import axe from 'axe-core';
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { closeToast, dialogPage, loadMask, markup, openPopup, pages, SidePanel, showToast } from '.';

const gallery = dialogPage(
  { title: 'Handoff' },
  markup`
    <h2>Ward 4 West</h2>
    <p class="ui-soft">12 patients</p>
    ${['', 'ui-good', 'ui-warn', 'ui-bad'].map(
      kind =>
        markup`<div class="ui-note ${kind}"><ui-icon name="information"></ui-icon><p>Covering <a href="#x">nights</a></p></div>`,
    )}
    <section class="ui-group">
      <h3>Severity</h3>
      <div class="ui-field"><label for="note">Note</label><input class="ui-input" id="note" placeholder="None" /></div>
      <div class="ui-buttons">
        ${['', 'ui-primary', 'ui-danger', 'ui-quiet'].map(
          kind => markup`<button class="ui-button ${kind}">Choose</button>`,
        )}
      </div>
    </section>`,
);
const panel = new SidePanel(markup`<nav class="ui-menu"><button>Log out</button></nav>`.toElement(), {
  side: 'left',
});

afterEach(() => {
  document.documentElement.style.colorScheme = '';
});

/** What axe finds once nothing moves any more. */
async function faults(): Promise<string[]> {
  const moves = document
    .getAnimations()
    .filter(move => move.effect?.getComputedTiming().endTime !== Infinity);
  await Promise.allSettled(moves.map(move => move.finished));
  const { violations } = await axe.run(document, { resultTypes: ['violations'] });
  return violations.flatMap(({ id, nodes }) =>
    nodes.map(({ html, failureSummary }) => `${id}: ${html} ${failureSummary}`),
  );
}

test.each(['light', 'dark'])('everything can be read and named in %s', async scheme => {
  document.documentElement.style.colorScheme = scheme;
  pages.show(gallery, { transition: 'none' });
  expect(await faults()).toEqual([]);

  for (const kind of ['information', 'success', 'warning', 'error'] as const) {
    showToast(markup`<p><b>Reminder</b></p><p>at 22:00</p>`, { kind });
    expect(await faults()).toEqual([]);
  }
  const { close } = openPopup(
    markup`<div class="ui-buttons"><button>Sort by room</button></div>`.toElement(),
    {
      menu: true,
      label: 'Sort',
    },
  );
  expect(await faults()).toEqual([]);
  close();
  panel.open();
  expect(await faults()).toEqual([]);
  panel.close();
  loadMask.show(gallery);
  loadMask.progress(20, () => {});
  expect(await faults()).toEqual([]);
  loadMask.hide(gallery);
});

test('a page can have two footers, both in sight', () => {
  const page = markup`
    <div class="ui-page">
      <main style="height: 3000px"></main>
      <div class="ui-footers"><footer class="ui-footer">Save</footer><footer class="ui-footer">Patients</footer></div>
    </div>`.toElement();
  pages.show(page, { transition: 'none' });
  const [upper, lower] = [...page.querySelectorAll('footer')].map(footer => footer.getBoundingClientRect());
  expect([upper?.bottom, lower?.bottom]).toEqual([lower?.top, innerHeight]);
  page.remove();
});

test('what has the focus is never beneath header or footer, however high they are; what they hold scrolls nothing', async () => {
  const page = markup`
    <div class="ui-page">
      <header class="ui-header"><h1 style="height: 180px">BIRCHLEY, TOMAS</h1><button>Back</button><input aria-label="Search" /></header>
      <main class="ui-content" style="padding-block: 900px">${[1, 2, 3].map(
        note => markup`<input aria-label="Note ${note}" style="display: block; margin-block: 600px" />`,
      )}</main>
      <footer class="ui-footer" style="height: 150px"><button class="ui-button">Save</button></footer>
    </div>`.toElement();
  pages.show(page, { transition: 'none' });
  await expect.poll(() => getComputedStyle(document.documentElement).scrollPaddingTop).not.toBe('auto');
  const [upper, lower] = [page.querySelector('header'), page.querySelector('footer')];
  const fields = [...page.querySelectorAll<HTMLElement>('main input')];
  for (const field of [...fields, ...fields.toReversed()]) {
    field.focus();
    const { top, bottom } = field.getBoundingClientRect();
    expect(top).toBeGreaterThan(upper?.getBoundingClientRect().bottom ?? 0);
    expect(bottom).toBeLessThan(lower?.getBoundingClientRect().top ?? 0);
  }
  const before = scrollY;
  for (const control of page.querySelectorAll<HTMLElement>('button, header > input')) {
    control.focus();
    await userEvent.keyboard('b');
  }
  expect(scrollY).toBe(before);
  page.remove();
});

test('a header that takes too much of the window with its footer keeps in sight what it must', async () => {
  const page = markup`
    <div class="ui-page">
      <header class="ui-header" style="display: block">
        <div>
          <h1 class="ui-kept" style="position: sticky; top: 0; height: 50px; margin: 0">BIRCHLEY, TOMAS</h1>
          <p style="height: 300px; margin: 0">45y M</p>
        </div>
        <nav style="height: 60px">Handoff</nav>
      </header>
      <main style="height: 3000px"></main>
    </div>`.toElement();
  pages.show(page, { transition: 'none' });
  await expect.poll(() => page.querySelector('header')?.style.top).toBe('-300px');
  scrollTo(0, 1000);
  const tops = [...page.querySelectorAll('h1, nav')].map(it => it.getBoundingClientRect().top);
  expect(tops).toEqual([0, 50]);
  page.remove();
});

test('with text of twice the size a toast breaks no word, and the answers to a question leave it half the screen', () => {
  const root = document.documentElement;
  root.style.fontSize = '200%';
  const question = dialogPage(
    { title: 'Secure Logout' },
    markup`
      <p>${'Changes in the patient list will be lost. '.repeat(20)}</p>
      <div class="ui-buttons">${['Log Out', 'Lock', 'Cancel'].map(
        answer => markup`<button class="ui-button">${answer}</button>`,
      )}</div>`,
  );
  pages.show(question, { transition: 'none' });
  const answers = [...question.querySelectorAll('.ui-buttons > button')].map(it =>
    it.getBoundingClientRect(),
  );
  showToast('HADDARANI, YUSUF signed out');
  const words = document.querySelector('.ui-toast-text')?.getBoundingClientRect();
  closeToast();
  root.style.fontSize = '';
  question.remove();

  expect(words?.width).toBeGreaterThan(innerWidth * 0.8);
  expect(answers.map(({ top }) => top)).toEqual(answers.map(({ top }) => top).sort((a, b) => a - b));
  expect(answers[0]?.top).toBeGreaterThan(innerHeight / 2);
  expect(answers.at(-1)?.bottom).toBeLessThanOrEqual(innerHeight);
});

test('what a row tells of its state breaks where it has no room, and only there', () => {
  const rows = [90, 200].map(width =>
    markup`<p style="width: ${width}px; font-size: 16px">New <span class="ui-state"><ui-icon name="close"></ui-icon>Forwarded to you</span></p>`.toElement(),
  );
  document.body.append(...rows);
  const [narrow, wide] = rows.map(row => row.querySelector('.ui-state')?.getBoundingClientRect());
  expect(narrow?.width).toBeLessThanOrEqual(90);
  expect(wide?.height).toBeLessThan(30);
  for (const row of rows) row.remove();
});
