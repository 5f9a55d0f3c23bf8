import { afterEach, expect, test } from 'vitest';
import { markup, sanitise } from '../ui';
import { styleReport } from './styleReport';

const css = `
  @import url("https://example.org/more.css");
  body { color: rgb(9, 9, 9) }
  * { letter-spacing: 3px }
  .ui-page .labs td, h1, [title="a,b::c"] { color: rgb(1, 2, 3) }
  p:is(.high, .low)::before { content: "!" }
  @media all { p { font-weight: 900 } }
  @keyframes ui-settle { to { opacity: 0 } }
  @keyframes blink { to { opacity: 0.5 } }
  .late { position: fixed; top: 0; animation: blink 1s infinite }
  } h1 { display: none }`;

afterEach(() => document.body.replaceChildren());

test("a site's style sheet reaches its report, and nothing else", () => {
  const page =
    markup`<div class="ui-page ui-active"><h1>Chart</h1><p class="high">Note</p><main></main></div>`.toElement();
  const report = markup`<div class="labs">${sanitise(
    '<h1>Labs</h1><p class="high">K</p><table><tr><td>2.9</td></tr></table><i title="a,b::c">x</i><b class="late">Late</b>',
  )}</div>`.toElement();
  page.querySelector('main')?.append(report);
  document.body.append(page);
  const look = () =>
    [page, ...page.querySelectorAll('h1, p, main')]
      .filter(element => !report.contains(element))
      .map(element => {
        const { color, letterSpacing, fontWeight, display } = getComputedStyle(element);
        return [color, letterSpacing, fontWeight, display, getComputedStyle(element, '::before').content];
      });
  const before = look();
  styleReport(report, css);
  expect(look()).toEqual(before);

  const styleOf = (selector: string, pseudo?: string) => {
    const element = report.querySelector(selector);
    return element && getComputedStyle(element, pseudo);
  };
  expect(getComputedStyle(report).color).toBe('rgb(9, 9, 9)');
  for (const selector of ['td', 'h1', 'i']) expect(styleOf(selector)?.color).toBe('rgb(1, 2, 3)');
  expect(styleOf('p')?.fontWeight).toBe('900');
  expect(styleOf('p')?.letterSpacing).toBe('3px');
  expect(styleOf('p', '::before')?.content).toBe('"!"');
  expect(styleOf('.late')?.animationName).toBe('blink');
  expect(report.querySelector('.late')?.getBoundingClientRect().top).toBe(report.getBoundingClientRect().top);
  expect(report.querySelector('style')?.textContent).not.toMatch(/ui-settle|import/);
});
