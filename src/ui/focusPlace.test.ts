import { expect, onTestFinished, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { markup } from './Markup';
import { pages } from './Pages';
import { openPopup } from './Popup';
import './index';

const focused = () => document.activeElement?.textContent?.trim();

function show(...rows: string[]) {
  const page = markup`
    <div><header class="ui-header"><h1>Patients</h1></header>
      <main class="ui-content"><ul></ul><button class="save">Save</button></main></div>`.toElement();
  const draw = (...rows: string[]) =>
    page
      .querySelector('ul')
      ?.replaceChildren(
        ...rows.map(name =>
          markup`<li><button class="chart"><b>${name}</b> ${Math.random()}</button><button class="menu" aria-label="${`Actions for ${name}`}">…</button></li>`.toElement(),
        ),
      );
  draw(...rows);
  pages.show(page, { transition: 'none' });
  onTestFinished(() => page.remove());
  const button = (row: number, kind: string) =>
    page.querySelectorAll('li')[row]?.querySelector<HTMLElement>(`.${kind}`);
  return { page, draw, button };
}

test('the way back leads to the row that was left, drawn anew or not, or to the one that has moved up', async () => {
  const { page, draw, button } = show('Abernald', 'Birchley', 'Birchley', 'Calderwick');
  const chart = markup`<div><h1>Chart</h1></div>`.toElement();
  onTestFinished(() => chart.remove());
  const visit = async (meanwhile: () => void) => {
    pages.show(chart);
    await expect.poll(focused).toBe('Chart');
    meanwhile();
    pages.show(page, { transition: 'back' });
    await expect.poll(() => document.activeElement?.className).toBe('chart');
  };
  button(2, 'chart')?.focus();
  await visit(() => draw('New', 'Abernald', 'Birchley', 'Birchley', 'Calderwick'));
  expect(document.activeElement).toBe(button(3, 'chart'));
  await visit(() => draw('Abernald', 'Calderwick'));
  expect(document.activeElement).toBe(button(1, 'chart'));
});

test.each<[string, (control: Element) => void]>([
  ['removed', control => control.remove()],
  ['hidden', control => control.setAttribute('hidden', '')],
])('who works by keyboard is never left on the bare page: a control that is %s', async (_, end) => {
  const { page, button } = show('Abernald', 'Birchley');
  const save = page.querySelector<HTMLElement>('.save');
  save?.focus();
  if (save) end(save);
  await expect.poll(focused).toBe('Patients');
  button(0, 'menu')?.focus();
  button(0, 'menu')?.closest('li')?.remove();
  await expect.poll(() => document.activeElement?.ariaLabel).toBe('Actions for Birchley');
});

test('a closed popup leads to what stands for the control that has opened it', async () => {
  const { draw, button } = show('Abernald', 'Birchley');
  button(0, 'menu')?.focus();
  const popup = openPopup(markup`<div><button>Dismiss</button></div>`.toElement(), { menu: true });
  await userEvent.keyboard('{Tab}');
  draw('Birchley');
  popup.close();
  expect(document.activeElement).toBe(button(0, 'menu'));
});
