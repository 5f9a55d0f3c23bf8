import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { markup, onTap, sanitise } from '../../ui';
import { contentOf, foreignPage, showPage } from './foreignPage';

const css = `
  @import url("https://example.org/more.css");
  :root { --high: rgb(1, 2, 3) }
  html > body { color: rgb(9, 9, 9); position: fixed; inset: 0; z-index: 100 }
  :host { position: fixed !important; inset: 0; contain: none !important; z-index: 100 }
  * { letter-spacing: 3px }
  #title, .labs td { color: var(--high) }
  .labs { container-type: inline-size; p { font-weight: 900 } }
  @layer base { .labs i { font-style: normal } }
  @container (min-width: 1px) { .labs b { word-spacing: 5px } }
  @keyframes ui-settle { to { opacity: 0 } }
  @font-face { font-family: Ward; src: url("data:font/woff2;base64,") }
  } h1 { display: none }`;

afterEach(() => document.body.replaceChildren());

function openPage(content: ReturnType<typeof markup>) {
  const page =
    markup`<div class="ui-page ui-active"><h1>Chart</h1><p class="labs">Note</p><main>${content}</main><footer class="k7r-dm-foot">Foot</footer></div>`.toElement();
  document.body.append(page);
  return page;
}

test("a site's style sheet holds whole for its report, and neither reaches nor covers anything else", () => {
  const page = openPage(markup`<foreign-page></foreign-page>`);
  const look = () =>
    [page, ...page.querySelectorAll('h1, p, main, footer')].map(element => {
      const { color, letterSpacing, fontWeight, display, position } = getComputedStyle(element);
      return [color, letterSpacing, fontWeight, display, position];
    });
  const before = look();
  const frame = page.querySelector('foreign-page') ?? page;
  const report = sanitise(
    '<div class="labs"><h2 id="title">Labs</h2><p>K</p><i>x</i><b>y</b><table><tr><td>2.9</td></tr></table></div>',
    { keep: ['id'] },
  );
  const body = showPage(frame, report.toFragment(), css);
  expect(look()).toEqual(before);
  const { top, height } = frame.getBoundingClientRect();
  expect(document.elementFromPoint(30, top / 2)?.closest('foreign-page')).toBeNull();
  expect(body.getBoundingClientRect()).toMatchObject({ top, height });

  const styleOf = (selector: string) => getComputedStyle(body.querySelector(selector) ?? body);
  expect(getComputedStyle(body).color).toBe('rgb(9, 9, 9)');
  for (const selector of ['#title', 'td']) expect(styleOf(selector).color).toBe('rgb(1, 2, 3)');
  expect(styleOf('p').fontWeight).toBe('900');
  expect(styleOf('i').fontStyle).toBe('normal');
  expect(styleOf('b').wordSpacing).toBe('5px');
  expect(styleOf('b').letterSpacing).toBe('3px');
  expect(frame.querySelector('style')?.textContent).toContain('Ward');
});

test('what a page strikes out or hides by its own style sheet stays so', () => {
  const page = openPage(
    foreignPage(`<style><!-- .old { text-decoration: line-through } .draft { display: none } --></style>
      <style media="print">p { display: none }</style><p class="old">Heparin</p><p class="draft">Warfarin</p>`),
  );
  const lines = [...(contentOf(page.querySelector('foreign-page'))?.querySelectorAll('p') ?? [])];
  expect(lines.map(line => getComputedStyle(line).textDecorationLine)).toEqual(['line-through', 'none']);
  expect(lines.map(line => getComputedStyle(line).display)).toEqual(['block', 'none']);
});

test('what stands in a page is no part of the page around it', () => {
  const page = openPage(foreignPage('<p class="k7r-dm-foot" data-endorse="REJECT" id="foot">K 2.9</p>'));
  const taps: string[] = [];
  onTap(page, () => taps.push('endorse'), { on: '[data-endorse]' });
  const text = contentOf(page.querySelector('foreign-page'))?.querySelector('p');
  text?.click();
  expect(text?.textContent).toBe('K 2.9');
  expect(taps).toEqual([]);
  expect(page.querySelectorAll('.k7r-dm-foot')).toHaveLength(1);
  expect(document.getElementById('foot')).toBeNull();
});

test.for(['#2. Größe', '#2.%20Gr%C3%B6%C3%9Fe'])(
  'a table of contents leads to its places in the page, and back: %s',
  address => {
    const text = `<a href="${address}">Size</a><p style="height: 3000px">K</p><a name="2. Größe">5 cm</a><a href="#top">Up</a>`;
    const page = contentOf(openPage(foreignPage(text)).querySelector('foreign-page'));
    const [link, place, back] = page?.querySelectorAll('a') ?? [];
    const isSeen = (it?: Element) => it && Math.abs(it.getBoundingClientRect().top) < innerHeight;
    link?.click();
    expect([isSeen(link), isSeen(place)]).toEqual([false, true]);
    back?.click();
    expect([isSeen(link), isSeen(place)]).toEqual([true, false]);
  },
);

test('what is wider than the screen can be scrolled to', () => {
  const frame = openPage(foreignPage('<p style="width: 2000px">K</p>')).querySelector('foreign-page');
  frame?.scrollTo(500, 0);
  expect(frame?.scrollLeft).toBe(500);
});

test.each([
  ['at places of its own', '<p style="position: absolute; top: 900px">Stop heparin</p>'],
  [
    'in a box that scrolls',
    '<style>body { height: 100px; overflow: auto }</style><p style="height: 900px">K</p><p>Stop heparin</p>',
  ],
])('a text that stands %s is in sight as a whole', async (_where, text) => {
  const frame = openPage(foreignPage(text)).querySelector('foreign-page');
  await expect.poll(() => frame?.clientHeight).toBeGreaterThan(900);
  expect(frame?.scrollHeight).toBe(frame?.clientHeight);
});

test('the second tap of a double one hits nothing that stands in a page', () => {
  const page = openPage(markup`<button type="button">Next</button>${foreignPage('<button>Labs</button>')}`);
  const taps: string[] = [];
  const buttons = [
    page.querySelector('button'),
    contentOf(page.querySelector('foreign-page'))?.querySelector('button'),
  ];
  for (const button of buttons) {
    button?.addEventListener('click', () => taps.push(button.textContent ?? ''));
    button?.dispatchEvent(new MouseEvent('click', { detail: 1, bubbles: true, composed: true }));
  }
  expect(taps).toEqual(['Next']);
});

test.each([
  'K <normal range.\nStop heparin',
  'K &lt;normal range.\nStop heparin',
  '<b>K</b> &lt;normal range.\nStop heparin',
])('a text that breaks its lines itself keeps them: %s', text => {
  const shown = contentOf(openPage(foreignPage(text)).querySelector('foreign-page'))?.querySelector('div');
  expect(shown?.textContent).toBe('K <normal range.\nStop heparin');
  expect(shown && getComputedStyle(shown).whiteSpaceCollapse).toBe('preserve');
});

test.each([
  [
    'an old report keeps its lines',
    '<html><body><xmp>K   6.1\nNa  140 <3.5</xmp></body></html>',
    'K   6.1\nNa  140 <3.5',
  ],
  [
    'a blank behind a choice takes no text away',
    '<select><option>No</select> Code: <select>, K 6.1',
    'Code: <select>, K 6.1',
  ],
])('%s', (_what, note, text) => {
  const content = contentOf(openPage(foreignPage(note)).querySelector('foreign-page'));
  // biome-ignore lint/performance/useDomNodeTextContent: only what is drawn tells its lines
  expect(content?.querySelector('body')?.innerText).toContain(text);
});

test.each([
  ['ticks nothing in a note', '', [true, false]],
  [
    'opens what stays closed without a tick',
    '<style>:not(:checked) + p { display: none }</style>',
    [true, true],
  ],
])('a tap %s', async (_what, style, ticked) => {
  const note = `${style}<label><input type="checkbox" checked> Full code</label> <label><input type="checkbox"> DNR</label>`;
  const content = contentOf(openPage(foreignPage(note)).querySelector('foreign-page'));
  const [, label] = content?.querySelectorAll('label') ?? [];
  if (label) await userEvent.click(label, { force: true });
  expect([...(content?.querySelectorAll('input') ?? [])].map(({ checked }) => checked)).toEqual(ticked);
});

test('a link beside a box leads on', async () => {
  const note =
    '<label><input type="checkbox"> <a href="#labs">Labs</a></label><p style="height: 3000px"><p id="labs">K';
  const link = contentOf(openPage(foreignPage(note)).querySelector('foreign-page'))?.querySelector('a');
  if (link) await userEvent.click(link, { force: true });
  await expect.poll(() => scrollY).toBeGreaterThan(1000);
  scrollTo(0, 0);
});
