import { readdir, readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { type CDPSession, chromium, type Page } from 'playwright';
import { pack, packApp } from '../scripts/pack.mjs';
import type { Bench } from './main';

declare global {
  interface Window {
    bench: Bench;
  }
}

interface Figure {
  what: string;
  value: string;
  /** What the value may be at most, in words, and whether it is. */
  limit?: string;
  holds?: boolean;
}

function ratio(what: string, value: number, limit: number): Figure {
  return { what, value: value.toFixed(2), limit: `at most ${limit}`, holds: value <= limit };
}

async function counts(devTools: CDPSession): Promise<{ nodes: number; listeners: number }> {
  await devTools.send('HeapProfiler.collectGarbage');
  const { nodes, jsEventListeners } = await devTools.send('Memory.getDOMCounters');
  return { nodes, listeners: jsEventListeners };
}

/** Whether the document is as it was after pages or patients have come and gone. */
async function leftBehind(
  page: Page,
  what: string,
  come: (page: Page, times: number) => Promise<void>,
  times: number,
): Promise<Figure> {
  const devTools = await page.context().newCDPSession(page);
  await come(page, 5);
  const before = await counts(devTools);
  await come(page, times);
  const after = await counts(devTools);
  const nodes = after.nodes - before.nodes;
  const listeners = after.listeners - before.listeners;
  return {
    what: `left behind by ${times} ${what}`,
    value: `${nodes} nodes, ${listeners} listeners`,
    limit: 'none', // one patient's texts may take a few nodes more than another's
    holds: nodes < 10 && listeners <= 0,
  };
}

async function sizes(folder: string): Promise<Figure[]> {
  const files = (await readdir(folder)).filter(file => /^(start|app|screens)\.(js|css)$/.test(file));
  const packed = await Promise.all(
    files.map(async file => ({ file, size: gzipSync(await readFile(join(folder, file))).length / 1024 })),
  );
  const scripts = packed
    .filter(({ file }) => file === 'start.js' || file === 'app.js')
    .reduce((sum, { size }) => sum + size, 0);
  return [
    ...packed.map(({ file, size }) => ({ what: `${file}, compressed`, value: `${size.toFixed(0)} KB` })),
    {
      what: 'script that the first page needs',
      value: `${scripts.toFixed(0)} KB`,
      limit: 'at most 150 KB',
      holds: scripts <= 150,
    },
  ];
}

/** Prints the figures and tells whether all of them keep their limits. */
export async function runBench(executablePath: string): Promise<boolean> {
  const folder = join(import.meta.dirname, '../.build/bench');
  await packApp(folder);
  await pack('bench', 'bench/main.ts', folder, {});
  const browser = await chromium.launch({ executablePath });
  try {
    const page = await browser.newPage({ viewport: { width: 390, height: 844 }, reducedMotion: 'reduce' });
    // An address of its own gives the page a storage.
    await page.route('**/*', route => route.fulfill({ contentType: 'text/html', body: '<!doctype html>' }));
    await page.goto('http://localhost/');
    await page.addStyleTag({ path: join(folder, 'bench.css') });
    await page.addScriptTag({ path: join(folder, 'bench.js') });
    const patients = await page.evaluate(() => window.bench.patientList());
    const inbox = await page.evaluate(() => window.bench.inboxList());
    const figures = [
      ratio(
        '500 component rows / the same markup in one piece',
        await page.evaluate(() => window.bench.componentRows()),
        3,
      ),
      ratio(
        'one part of a page with 500 rows / the whole page, drawn again',
        await page.evaluate(() => window.bench.partialRedraw()),
        0.1,
      ),
      ratio('500 patients on screen / the markup of their rows in one piece', patients.rows, 3),
      ratio('a search among 500 patients / their first drawing', patients.search, 0.5),
      ratio(
        'a report with 100 placeholders / its markup in one piece',
        await page.evaluate(() => window.bench.quickView()),
        3,
      ),
      ratio('a change in one of 500 patients / their first drawing', patients.change, 0.08),
      ratio('the same 500 patients loaded again / their first drawing', patients.reload, 0.4),
      ratio('500 items of the inbox on screen / the markup of their rows in one piece', inbox.rows, 3),
      ratio('an item that comes to 500 / their first drawing', inbox.push, 0.1),
      await leftBehind(
        page,
        'changes of the inbox folder',
        (page, times) => page.evaluate(times => window.bench.switchFolders(times), times),
        100,
      ),
      await leftBehind(
        page,
        'pages of ten components',
        (page, times) => page.evaluate(times => window.bench.openAndClose(times), times),
        200,
      ),
      ratio(
        'the next patient in a chart of forty components / its first opening',
        await page.evaluate(() => window.bench.nextChart()),
        1.2,
      ),
      await leftBehind(
        page,
        'patients in a chart',
        (page, times) => page.evaluate(times => window.bench.switchCharts(times), times),
        100,
      ),
      ...(await sizes(folder)),
    ];
    for (const { what, value, limit, holds } of figures) {
      console.log(`${holds === false ? '✗' : ' '} ${what}: ${value}${limit ? ` (${limit})` : ''}`);
    }
    return figures.every(({ holds }) => holds !== false);
  } finally {
    await browser.close();
    await rm(folder, { recursive: true, force: true });
  }
}
