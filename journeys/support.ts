import { readFileSync } from 'node:fs';
import { mkdir } from 'node:fs/promises';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import type { AxeResults, RunOptions } from 'axe-core';
import { type Browser, chromium, type Locator, type Page } from 'playwright';
import { expect, inject, onTestFinished } from 'vitest';
import { Hospital } from '../demo/hospital/Hospital';
import { HospitalServer } from '../demo/hospital/HospitalServer';
import { type SiteName, sites } from '../demo/hospital/sites';
import type { VoiceServer } from '../demo/hospital/voiceServer';
import { PackedApp } from '../demo/PackedApp';
import { demoSettings } from '../demo/settings';
import type { Settings } from '../src/start';

interface Options {
  /** Where the app has been packed; else as everybody gets it. */
  folder?: string;
  /** Its name is its site code too: `signIn(page, 'NEWER')`. */
  site?: SiteName;
  phone?: 'android' | 'ios';
  viewport?: { width: number; height: number };
  /** Beside or in place of the demo's settings; `undefined` leaves one out. */
  settings?: Partial<Settings>;
  /** What the phone remembers in local storage. */
  stored?: Record<string, string>;
}

/** The explanations for new users stay away. */
export const known = {
  show_patient_list_overlay: 'false',
  show_inbox_educational_overlay: 'false',
  show_overlay: 'false',
};

export interface App {
  page: Page;
  /** Stands on this test's own server: make it fail, ask what it received. */
  hospital: Hospital;
  voice: VoiceServer;
  /** Uncaught errors of the page. Those still here at the end fail the test. */
  errors: Error[];
}

/** Takes away what a phone's older web view (docs/phone-shell.md) doesn't know. */
function beOlderWebView(): void {
  const newer: [object, string[]][] = [
    [URL, ['canParse', 'parse']],
    [AbortSignal, ['any']],
    [Promise, ['withResolvers', 'try']],
    [Object, ['groupBy']],
    [Map, ['groupBy']],
    [Set.prototype, ['union', 'intersection', 'difference', 'isSubsetOf', 'isSupersetOf', 'isDisjointFrom']],
    [window, ['requestIdleCallback']],
  ];
  for (const [holder, names] of newer) for (const name of names) Reflect.deleteProperty(holder, name);
}

/** On a busy machine a request takes its time, too: it runs out of it ten times later than on a phone. */
function bePatient(): void {
  const { set } = Object.getOwnPropertyDescriptor(XMLHttpRequest.prototype, 'timeout') ?? {};
  Object.defineProperty(XMLHttpRequest.prototype, 'timeout', {
    configurable: true,
    set(milliseconds: number) {
      set?.call(this, milliseconds * 10);
    },
  });
}

declare global {
  interface Window {
    /** Requests that wait for their answer. */
    unanswered?: number;
  }
}

function countUnanswered(): void {
  const { send } = XMLHttpRequest.prototype;
  XMLHttpRequest.prototype.send = function (body) {
    window.unanswered = (window.unanswered ?? 0) + 1;
    this.addEventListener('loadend', () => {
      window.unanswered = (window.unanswered ?? 0) - 1;
    });
    send.call(this, body);
  };
}

let browser: Promise<Browser> | undefined;

/** Serves the app, and a hospital of its own, until the test ends. */
export async function openHospital({ folder = inject('app'), site = 'DEMO', settings }: Options = {}) {
  const app = new PackedApp(folder, () => ({ ...demoSettings(server.siteCodeUrl), ...settings }));
  const server = new HospitalServer(({ url }) => app.answer(url));
  await server.listen();
  onTestFinished(() => server.close());
  return { server, hospital: server.add(new Hospital(site, sites[site])) };
}

/** Opens the app in a fresh browser, with a hospital of its own. All of it ends with the test. */
export async function openApp(options: Options = {}): Promise<App> {
  const { server, hospital } = await openHospital(options);
  const errors: Error[] = [];
  const page = await openWindow(server.origin, errors, options);
  return { page, hospital, voice: server.voice, errors };
}

/** One more phone or desktop at the same server. In a tab of the first one's window it would draw once a second. */
export async function openWindow(
  origin: string,
  errors: Error[],
  { phone, viewport, stored }: Options,
): Promise<Page> {
  const localStorage = Object.entries({ ...known, ...stored }).map(([name, value]) => ({ name, value }));
  browser ??= chromium.connect(inject('browser'));
  const context = await (await browser).newContext({
    viewport: viewport ?? { width: 390, height: 844 },
    hasTouch: true,
    storageState: { cookies: [], origins: [{ origin, localStorage }] },
  });
  await context.addInitScript(beOlderWebView);
  await context.addInitScript(bePatient);
  await context.addInitScript(countUnanswered);
  context.setDefaultTimeout(15_000); // before the test's own end, so that it tells what it waited for
  onTestFinished(async () => {
    await context.close();
    expect(errors, 'uncaught errors of the page').toEqual([]);
  });
  context.on('weberror', error => errors.push(error.error()));
  context.on('console', message => {
    if (message.text().startsWith('No picture')) errors.push(new Error(message.text()));
  });
  const page = await context.newPage();
  await page.goto(`${origin}/${phone ? `?phone=${phone}` : ''}`);
  return page;
}

const axe = readFileSync(createRequire(import.meta.url).resolve('axe-core/axe.min.js'), 'utf8');

/** The start page keeps its scale: the system's own text size and magnifier serve instead. */
const notAsked = { 'meta-viewport': { enabled: false } };

/** Until what is on screen has come to rest, it feels no finger, and its text may still be faint. */
export async function atRest(page: Page): Promise<void> {
  await page.locator('.ui-forward, .ui-back').waitFor({ state: 'detached' });
  await page.locator('body[style*="pointer-events"]').waitFor({ state: 'detached' });
  await page.evaluate(async () => {
    const ending = document
      .getAnimations()
      .filter(({ effect }) => effect?.getComputedTiming().endTime !== Number.POSITIVE_INFINITY);
    await Promise.allSettled(ending.map(({ finished }) => finished));
    const nextFrame = () => new Promise(requestAnimationFrame);
    for (let offset = Number.NaN; offset !== scrollY; await nextFrame()) {
      offset = scrollY;
      await nextFrame();
    }
  });
}

/** Until the page has every answer, and asks for nothing more. */
export async function allAnswered(page: Page): Promise<void> {
  await page.evaluate(async () => {
    for (let quietFrames = 0; quietFrames < 3; quietFrames = window.unanswered ? 0 : quietFrames + 1)
      await new Promise(requestAnimationFrame);
  });
}

/** Lets the hospital give an answer that it has held back, and waits until the page has it. */
export async function receiveLate(page: Page, resource: string, answer: () => void): Promise<void> {
  const late = page.waitForResponse(response => response.url().includes(resource));
  await page.evaluate(() => {}); // by now the browser reports responses
  answer();
  await (await late).finished();
}

/** Leaves no room for a letter more in what the phone remembers. */
export async function fillStorage(page: Page): Promise<void> {
  await page.evaluate(() => {
    for (let size = 2 ** 22, count = 0; size >= 1; )
      try {
        localStorage.setItem(`filler ${count}`, 'x'.repeat(size));
        count += 1;
      } catch {
        size = Math.floor(size / 2);
      }
  });
}

/** Draws a finger across an element. */
export async function swipe(page: Page, element: Locator, direction: 'left' | 'right'): Promise<void> {
  await element.waitFor();
  await atRest(page);
  const box = await element.boundingBox();
  if (!box) throw new Error(`${element} has left the screen`);
  const [near, far] = [box.x + box.width * 0.2, box.x + box.width * 0.8];
  const y = box.y + Math.min(20, box.height / 2);
  const [from, to] = direction === 'left' ? [far, near] : [near, far];
  await page.mouse.move(from, y);
  // Few waits: on a busy machine the stroke would take too long for a swipe.
  await Promise.all([page.mouse.down(), page.mouse.move((from + to) / 2, y), page.mouse.move(to, y)]);
  await page.mouse.up();
}

/** As if the phone's user had chosen this text size. */
async function resizeText(page: Page, size: string): Promise<void> {
  await page.evaluate(size => document.documentElement.style.setProperty('font-size', size), size);
}

/** Of what is on screen: light and dark, with text of twice the size, on a small phone and on its side. */
async function savePictures(page: Page, path: string): Promise<void> {
  await mkdir(dirname(path), { recursive: true });
  const save = (look: string) => page.screenshot({ path: `${path}${look}.png`, animations: 'disabled' });
  const viewport = page.viewportSize();
  await save('');
  await page.emulateMedia({ colorScheme: 'dark' });
  await save('-dark');
  await resizeText(page, '200%');
  await save('-dark-large');
  await page.emulateMedia({ colorScheme: null });
  await save('-large');
  await resizeText(page, '');
  await page.setViewportSize({ width: 320, height: 568 });
  await save('-small');
  await page.setViewportSize({ width: 844, height: 390 });
  await save('-side');
  if (viewport) await page.setViewportSize(viewport);
}

/** What has left the screen sideways, and words that are broken at a letter without need. */
function badlySet(): string[] {
  const isMeant = (element: Element): boolean => {
    if (element.matches('.ui-unseen, simulated-phone, a[href^="http"]')) return true;
    if (element === document.body) return false;
    // It scrolls by itself, or ends with "…".
    return (
      getComputedStyle(element).overflowX !== 'visible' || isMeant(element.parentElement ?? document.body)
    );
  };
  const faults = new Set<string>();
  const tell = (fault: string, element: Element, text: string | null) => {
    if (element.checkVisibility({ visibilityProperty: true }) && !isMeant(element))
      faults.add(`${fault}: ${text?.trim()} (${element.tagName.toLowerCase()}.${element.className})`);
  };
  const isOff = ({ left, right, width }: DOMRect) => width > 0 && (left < -1 || right > innerWidth + 1);
  const screen =
    document.querySelector('dialog[open]') ?? document.querySelector('.ui-active') ?? document.body;
  for (const control of screen.querySelectorAll('button, input, select, textarea'))
    if (isOff(control.getBoundingClientRect()))
      tell('off the screen', control, control.ariaLabel ?? control.textContent);
  const texts = document.createTreeWalker(screen, NodeFilter.SHOW_TEXT);
  const range = document.createRange();
  for (let text = texts.nextNode(); text; text = texts.nextNode())
    for (const { 0: word, index } of (text.textContent ?? '').matchAll(/\S+/g)) {
      range.setStart(text, index);
      range.setEnd(text, index + word.length);
      const lines = [...range.getClientRects()];
      const isBroken = lines.some(({ top }) => Math.abs(top - (lines[0]?.top ?? top)) > 5);
      if (isBroken && /^[\p{L}\d,.]{1,12}$/u.test(word)) tell('broken', text.parentElement ?? screen, word);
      if (lines.some(isOff)) tell('off the screen', text.parentElement ?? screen, word);
    }
  return [...faults];
}

/** Fails with a readable list of what is not accessible on screen, or can't be read in the dark, or with text of twice the size. With SHOTS=<folder> it saves named pictures. */
export async function checkPage(page: Page, name?: string): Promise<void> {
  await atRest(page);
  if (process.env.SHOTS && name) await savePictures(page, join(process.env.SHOTS, name));
  await resizeText(page, '200%');
  expect(await page.evaluate(badlySet), `${name ?? page.url()} with large text`).toEqual([]);
  await resizeText(page, '');
  // There the phone would put a word that it knows in the place of a name or a code.
  const corrected = page.locator('input:is([type="search"], [spellcheck="false"]):not([autocorrect="off"])');
  expect(await corrected.count(), `fields of ${name ?? page.url()} that the phone corrects`).toBe(0);
  await page.evaluate(axe);
  // Where a picture lies behind a text, be it the arrow of a choice, contrast is not judged.
  const plain = await page.addStyleTag({ content: '* { background-image: none !important }' });
  const faults = await findFaults(page, { rules: notAsked });
  await page.emulateMedia({ colorScheme: 'dark' });
  await atRest(page);
  faults.push(...(await findFaults(page, { runOnly: ['color-contrast'] })));
  await page.emulateMedia({ colorScheme: null });
  await plain.evaluate(style => style.parentNode?.removeChild(style));
  expect(faults.join('\n'), `accessibility of ${name ?? page.url()}`).toBe('');
}

async function findFaults(page: Page, options: RunOptions): Promise<string[]> {
  const { violations } = await page.evaluate<AxeResults>(
    `axe.run({ exclude: ['simulated-phone'] }, ${JSON.stringify(options)})`,
  );
  return violations.flatMap(({ id, help, nodes }) =>
    nodes.map(({ target, html }) => `${id}: ${help}\n  ${target.join(' ')}\n  ${html}`),
  );
}
