import type { Page } from 'playwright';
import { signIn } from './signingIn';
import { type App, openApp, openWindow } from './support';

/** Two phones side by side, on which the doctor `demo` and a nurse have signed in. */
export async function openPhones(): Promise<App & { nurse: Page }> {
  const app = await openApp({ phone: 'android' });
  await signIn(app.page);
  const nurse = await openWindow(new URL(app.page.url()).origin, app.errors, { phone: 'ios' });
  await signIn(nurse, 'DEMO', 'nurse');
  return { ...app, nurse };
}
