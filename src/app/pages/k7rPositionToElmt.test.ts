import { afterEach, expect, test } from 'vitest';
import { markup } from '../../ui';
import { k7rPositionToElmt } from './k7rPositionToElmt';

afterEach(() => document.body.replaceChildren());

test('a message stands below its field, and inside the window where there is room', () => {
  const field = markup`<div style="position: absolute; width: 50px; height: 30px"></div>`.toElement();
  const message = markup`<div style="position: absolute; width: 160px; height: 100px"></div>`.toElement();
  document.body.append(field, message);
  const { clientWidth, clientHeight } = document.documentElement;
  const placed = (left: number, top: number) => {
    Object.assign(field.style, { left: `${left}px`, top: `${top}px` });
    k7rPositionToElmt(message, field);
    const { x, y } = message.getBoundingClientRect();
    return [x, y];
  };
  expect(placed(40, 60)).toEqual([39, 110]);
  expect(placed(clientWidth - 60, 60)).toEqual([clientWidth - 160, 110]);
  expect(placed(40, clientHeight - 40)).toEqual([39, clientHeight - 200]);
});
