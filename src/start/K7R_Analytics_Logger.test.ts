import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { K7RAnalyticsLogger, type UsageAttribute, type UsageReport } from './K7R_Analytics_Logger';

const send = vi.spyOn(window, 'fetch');
const sent = (): [address: string, report: UsageReport][] =>
  send.mock.calls.map(([address, request]) => [String(address), JSON.parse(String(request?.body))]);
const names = () => sent().map(([, { events }]) => events.map(({ event_name }) => event_name));

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  send.mockReset().mockImplementation(async () => Response.json({ success: true }));
});
afterEach(() => {
  vi.useRealTimers();
});

test('events wait for one another, until the time is up or one is urgent', () => {
  const logger = new K7RAnalyticsLogger('https://usage.example.org/v1/');
  logger.logUsage(false, 'One');
  vi.advanceTimersByTime(2000);
  logger.logUsage(false, ' Two ');
  logger.logUsage(false, ' ');
  logger.logUsage(true, undefined);
  expect(names()).toEqual([]);
  vi.advanceTimersByTime(500);
  expect(names()).toEqual([['one', 'two']]);

  logger.logUsage(false, 'Three');
  logger.logUsage(true, 'Four');
  vi.advanceTimersByTime(5000);
  expect(names()).toEqual([
    ['one', 'two'],
    ['three', 'four'],
  ]);
  expect(sent()[0]?.[0]).toBe('https://usage.example.org/v1/usage/log');
});

test('a request that fails is not repeated, and an answer without success is noted', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const logger = new K7RAnalyticsLogger('https://usage.example.org');
  send.mockRejectedValueOnce(new TypeError('Failed to fetch'));
  logger.logUsage(true, 'One');
  send.mockResolvedValueOnce(Response.json({ success: false }));
  logger.logUsage(true, 'Two');
  send.mockResolvedValueOnce(new Response('<html>'));
  logger.logUsage(true, 'Three');
  await vi.waitFor(() => expect(log).toHaveBeenCalledTimes(2));
  expect(log.mock.calls.map(([text]) => text)).toEqual([
    expect.stringContaining('failed to send'),
    expect.stringContaining('failed to record'),
  ]);
  expect(names()).toEqual([['one'], ['two'], ['three']]);
  log.mockRestore();
});

test('values of the wrong kind leave as null, texts in lower case, and numbers as they were given', () => {
  const logger = new K7RAnalyticsLogger('https://usage.example.org');
  logger.setSession({ dim_app_id: 3, client_id: '0017', position_name: ' Charge Nurse ', prsnl_id: 0 });
  logger.setSession({ position_cd: 'none', extract_domain: '' });
  const circle: { self?: object } = {};
  circle.self = circle;
  const attributes = [{ usage_val_num: 21, usage_val_json: circle }, { usage_val_text: 7 }];
  logger.logUsage(true, 'Test', [{ person_id: 0, encntr_id: '6001' }], attributes as UsageAttribute[]);
  expect(sent()[0]?.[1]).toMatchObject({
    client_id: '0017',
    position_name: 'charge nurse',
    prsnl_id: null,
    position_cd: null,
    extract_domain: null,
    events: [
      {
        prsn_attr: [{ person_id: null, encntr_id: '6001', encntr_type_cd: null, encntr_type: null }],
        usage_attr: [
          { usage_attr_name: null, usage_val_text: null, usage_val_num: 21, usage_val_json: {} },
          { usage_attr_name: null, usage_val_text: null, usage_val_num: null, usage_val_json: {} },
        ],
      },
    ],
  });
});
