import { afterEach, expect, test } from 'vitest';
import type { DAXELMobile } from '../app/DAXELMobile';
import { StartUp } from './StartUp';

afterEach(() => {
  delete window.daxelMobile;
});

test.each([
  {
    user: 'nobody',
    userId: null,
    features: [{ feature_name: 'BLOCK_SCREENSHOTS', active: true }],
    logged: [],
  },
  {
    user: 'a user who has logged out',
    userId: 7,
    password: null,
    features: [{ feature_name: 'BLOCK_SCREENSHOTS', active: true }],
    logged: [],
  },
  { user: 'a user', userId: 7, features: [{ feature_name: 'BLOCK_SCREENSHOTS', active: false }], logged: [] },
  { user: 'a user', userId: 7, features: [{ feature_name: 'MESSAGING', active: true }], logged: [] },
  {
    user: 'a user',
    userId: 7,
    features: [{ feature_name: 'BLOCK_SCREENSHOTS', active: true }],
    // An empty answer, too, says that it is logged.
    logged: ['/log_event', { user_id: 7, event_class: 'MOBILE_SCREENSHOT' }, { isWrite: true }],
  },
])('a screenshot by $user at a site with $features', ({ userId, password = 'secret', features, logged }) => {
  const asked: unknown[] = [];
  const app: Pick<DAXELMobile, 'userId' | 'password' | 'appFeatures' | 'apiCall'> = {
    userId,
    password,
    appFeatures: features,
    apiCall: (_async, resource, request, _succeed, _fail, _cached, options) => {
      asked.push(resource, request, options);
      return { abort() {} };
    },
  };
  window.daxelMobile = app as DAXELMobile;
  new StartUp().onTookScreenshot();
  expect(asked).toMatchObject(logged);
});
