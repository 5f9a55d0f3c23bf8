import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { signedInApp } from '../../testing/signedInApp';
import type { ReplyOf } from './Resources';
import { store } from './store';

const resource = '/message_center/document/update';
const notes = [
  { id: 11, name: 'ASHGROVE, LENA' },
  { id: '12', name: 'BIRCHLEY, TOMAS' },
  { id: 13, name: 'CALDERWICK, IMOGEN' },
];
const request = (open: readonly { id: number | string }[]) => ({
  action: 'SIGN' as const,
  action_person_id: 1001,
  action_dt_tm: '01/01/2027 08:00:00',
  comments: '' as const,
  reject_comments: '' as const,
  reject_reason: '',
  list: open.map(({ id }) => ({ event_id: Number(id) })),
});
const failed = 'Failed to sign.';

async function open() {
  const { app, hospital } = await signedInApp();
  /** Each time on behalf of another page. */
  const sign = (more: Partial<Parameters<typeof store<typeof resource, (typeof notes)[0]>>[4]> = {}) =>
    store({ parent: app, className: 'Test' }, 'sign', resource, request, {
      items: notes,
      idName: 'event_id',
      failed,
      ...more,
    });
  /** The record, in place of its own answer. */
  const answer = (status: 'OK' | 'FAIL', result: Partial<ReplyOf<typeof resource>>) => {
    const body = { status, message: 'Closed', data: { k7r_data_out: result } };
    return hospital.fail(resource, { status: 200, body, times: 1 });
  };
  return { hospital, sign, answer };
}
const outcomes = ({ items }: Awaited<ReturnType<typeof store>>) => items.map(({ outcome }) => outcome);

test.each(['OK', 'FAIL'] as const)(
  'of a request that was done in part the user reads whose was not, and why; the answer says %s',
  async status => {
    const { sign, answer } = await open();
    await answer(status, {
      status_ind: 0,
      status_message: 'Some failed',
      list: [
        { event_id: 12, status_ind: 0, status_message: 'Locked by <Dr Reed>' },
        { event_id: 11, status_ind: 1, status_message: '' },
      ],
    });
    const signed = await sign();
    expect(signed.isDone).toBe(false);
    expect(outcomes(signed)).toEqual(['done', 'refused', 'unknown']);
    const toast = page.getByText('If this error persists').element().parentElement?.textContent;
    expect(toast).toContain('BIRCHLEY, TOMASFailed to sign. Locked by <Dr Reed>');
    expect(toast).toContain(
      'CALDERWICK, IMOGENFailed to sign. Some failedIt may have been done all the same.',
    );
    expect(toast).not.toContain('ASHGROVE');
  },
);

test('an answer about others says nothing of these', async () => {
  const { sign, answer } = await open();
  await answer('OK', { status_ind: 1, list: [{ event_id: 99, status_ind: 1, status_message: '' }] });
  expect(outcomes(await sign())).toEqual(['unknown', 'unknown', 'unknown']);
});

test('an answer without a status says what its resource means by that; a refusal without one is a refusal', async () => {
  const { sign, answer } = await open();
  await answer('OK', {});
  expect((await sign()).isDone).toBe(true);
  await answer('OK', {});
  expect(outcomes(await sign({ needsStatus: true }))).toEqual(['refused', 'refused', 'refused']);
  await answer('FAIL', {});
  expect((await sign()).items[0]).toMatchObject({ outcome: 'refused', words: 'Closed' });
});

test.each([
  ['a lost answer', { lost: true }],
  ["a gateway's page", { status: 200, body: '<html>Please wait</html>' }],
  ["a gateway's error", { status: 504 }],
])('after %s the hospital is asked what is there, and again before the next try', async (_what, failure) => {
  const { hospital, sign } = await open();
  await hospital.fail(resource, failure);
  expect(outcomes(await sign())).toEqual(['unknown', 'unknown', 'unknown']);
  expect((await sign({ look: async items => items })).isDone).toBe(true);

  const cutOff = () => Promise.reject(new Error('No connection'));
  expect((await sign({ look: cutOff })).isDone).toBe(false);
  expect(await hospital.received(resource)).toHaveLength(2);
  expect((await sign({ look: async items => items })).isDone).toBe(true);
  expect(await hospital.received(resource)).toHaveLength(2);
});

test('of many, only those are sent again that a look has not found', async () => {
  const { hospital, sign } = await open();
  await hospital.fail(resource, { lost: true, times: 1 });
  await sign({ look: async () => [] });
  const signed = await sign({ look: async items => items.filter(({ id }) => id === '12') });
  expect(signed.isDone).toBe(true);
  const received = await hospital.received(resource);
  expect(received.map(({ list }) => list.map(({ event_id }) => event_id))).toEqual([
    [11, 12, 13],
    [11, 13],
  ]);
});

test('of two quick tries at what may be there already, the second finds what the first has stored', async () => {
  const { hospital, sign } = await open();
  await hospital.fail(resource, { lost: true, times: 1 });
  await sign();
  const isThere = async () => (await hospital.received(resource)).length > 1;
  const look = async (items: typeof notes) => ((await isThere()) ? items : []);
  const tries = await Promise.all([sign({ look }), sign({ look })]);
  expect(tries.map(({ isDone }) => isDone)).toEqual([true, true]);
  expect(await hospital.received(resource)).toHaveLength(2);
});
