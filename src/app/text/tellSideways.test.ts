import { expect, onTestFinished, test } from 'vitest';
import { markup } from '../../ui';
import { tellSideways } from './tellSideways';

/** Three columns of 100 pixels behind a label of 60 that stays. */
function showTable(width: number): HTMLElement {
  const box = markup`
    <div style="width: ${width}px; overflow-x: auto; font: 16px monospace">
      <table style="table-layout: fixed; width: 360px; border-spacing: 0"><tr style="text-align: center">
        <th style="position: sticky; left: 0; width: 60px">Na</th><td>131.5</td><td>128.4</td><td>pending</td>
      </tr><tr><th>K</th><td></td><td>4</td><td>5</td></tr></table>
    </div>`.toElement();
  for (const cell of box.querySelectorAll<HTMLElement>('td'))
    Object.assign(cell.style, { width: '100px', padding: '0' });
  document.body.append(box);
  onTestFinished(() => box.remove());
  tellSideways(box);
  return box;
}

const unseen = (box: HTMLElement) =>
  [...box.querySelectorAll('td')].flatMap(cell => (cell.style.opacity === '0' ? cell.textContent : []));

test('a column whose number an edge cuts in two is not there until it fits; a shadow tells of more', async () => {
  const box = showTable(210); // the upper value of the second column is in its middle there
  await expect.poll(() => unseen(box)).toEqual(['128.4', '4']);
  expect(box.style.boxShadow).toContain('-1rem');
  box.scrollLeft = 50; // the label covers half of the first column's
  await expect.poll(() => unseen(box)).toEqual(['131.5', '']);
  box.style.width = '400px';
  await expect.poll(() => unseen(box)).toEqual([]);
  expect(box.style.boxShadow).toBe('');
});

test('what changes in the box around it brings no cut number back', async () => {
  const box = showTable(210);
  const around = document.createElement('div');
  box.before(around);
  around.append(box);
  onTestFinished(() => around.remove());
  tellSideways(around);
  await expect.poll(() => unseen(box)).toEqual(['128.4', '4']);
  around.append('Another section');
  await new Promise(resolve => setTimeout(resolve, 100));
  expect(unseen(box)).toEqual(['128.4', '4']);
});

test('a value that fits stays, however long the name that is only read out before it', async () => {
  const box = showTable(240);
  for (const cell of box.querySelectorAll('td'))
    cell.prepend(markup`<span class="ui-unseen">Lipase </span>`.toElement());
  box.scrollLeft = 999;
  await expect.poll(() => box.style.boxShadow).toContain('1rem');
  expect(unseen(box)).toEqual([]);
});

test('a date over several columns that an edge cuts takes none of them away', async () => {
  const box = showTable(240);
  const dated = markup`<table><tr align="center"><th></th><td colspan="3">01/01 6:00</td></tr></table>`;
  box.querySelector('tbody')?.append(...dated.toElement().querySelectorAll('tr'));
  box.scrollLeft = 1;
  await expect.poll(() => unseen(box)).toEqual(['01/01 6:00']);
});
