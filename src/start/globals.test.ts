import { expect, test } from 'vitest';
import { phone } from '../phone';
import { sanitise } from '../ui';
import './globals';
import { monitoring } from './monitoring';

test('an element in foreign markup is neither the phone nor a service nor a setting', () => {
  const names = ['DAXELShell', 'DAXELMonitoring', 'privacyStatementUrl', 'messagingVendorUrl'];
  const foreign = names.map(name => `<a id="${name}" href="https://elsewhere.example.org">K 2.9</a>`);
  const box = document.createElement('div');
  box.append(sanitise(foreign.join(''), { keep: ['id'] }).toFragment());
  document.body.append(box);

  expect(phone()).toBeUndefined();
  expect(() => monitoring.noticeError(new Error('late'), {})).not.toThrow();
  expect([window.privacyStatementUrl, window.messagingVendorUrl]).toEqual([undefined, undefined]);
  box.remove();
});
