import { expect, test } from 'vitest';
import { answerBy } from '../testing/answerBy';
import { signedInApp } from '../testing/signedInApp';
import { recordActions } from './recordActions';

test.each([
  [1, true],
  ['1', true],
  [0, false],
])('a message has been marked as read when the answer says %j', async (status, isStored) => {
  const { app } = await signedInApp();
  answerBy(app, { '/message/action/create': () => ({ status }) });
  const asker = { parent: app, className: 'Test' };
  expect(await recordActions(asker, 'test', 7001, ['READ'])).toBe(isStored);
});
