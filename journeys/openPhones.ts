import type { Page } from 'playwright';
import { closePinQuestion, enterCredentials, signIn } from './signingIn';
import { type App, openApp } from './support';

/** Two phones side by side, on which the doctor `demo` and a nurse have signed in. */
export async function openPhones(): Promise<App & { nurse: Page }> {
  const app = await openApp({ phone: 'android' });
  await signIn(app.page);
  const nurse = await app.page.context().newPage();
  await nurse.goto(new URL('/?phone=ios', app.page.url()).href);
  await enterCredentials(nurse, 'nurse');
  await closePinQuestion(nurse);
  return { ...app, nurse };
}
