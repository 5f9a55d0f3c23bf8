// Before the tests of each file that runs inside the browser.
import { beforeAll, vi } from 'vitest';

const { waitFor } = vi;
vi.waitFor = (callback, options = 5000) => waitFor(callback, options); // a busy machine takes its time

// Another file has used the same phone.
beforeAll(() => {
  localStorage.clear();
  sessionStorage.clear();
});
