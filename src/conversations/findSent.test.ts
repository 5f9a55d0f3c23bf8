import { expect, test } from 'vitest';
import { answerBy } from '../testing/answerBy';
import { signedInApp } from '../testing/signedInApp';
import { findSent } from './findSent';

test('an important message is known again also where the server does not say how important it is', async () => {
  const { app } = await signedInApp();
  const message_list = [{ message_id: 9, sender_prsnl_id: app.userId, message: 'Please come' }];
  answerBy(app, { '/conversation/read': () => ({ message_list }) });
  const message = { message_type: 'TEXT' as const, message: 'Please come', priority_ind: 2 };
  expect(await findSent(app, 601, message, 0)).toMatchObject({ message_id: 9 });
});
