// What a fresh machine lacks: the packages, and for the tests a browser. Uses Node alone.
import { spawnSync } from 'node:child_process';
import { accessSync, constants, readFileSync, statSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const root = fileURLToPath(new URL('..', import.meta.url));

/** @type {{ version: string }} */
export const { version } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'));

/** What its packages need: they don't say so themselves, but end in errors about their insides. */
function checkNode() {
  const [major = 0, minor = 0] = process.versions.node.split('.').map(Number);
  const oldest = { 20: 19, 22: 12 }[major] ?? (major >= 24 ? 0 : Infinity);
  if (minor < oldest)
    giveUp(`DAXEL Mobile needs Node.js 20.19, 22.12, 24 or newer. This is ${process.versions.node}.`);
}

/** @param {string} reason @returns {never} */
export function giveUp(reason) {
  console.error(reason);
  process.exit(1);
}

/** @param {string} file */
function modified(file) {
  return statSync(join(root, file), { throwIfNoEntry: false })?.mtimeMs ?? 0;
}

export function installPackages() {
  checkNode();
  if (modified('node_modules/.package-lock.json') >= modified('package-lock.json')) return;
  console.log('Installing packages…');
  const { status } = spawnSync('npm', ['ci', '--no-audit', '--no-fund'], {
    cwd: root,
    stdio: 'inherit',
    shell: process.platform === 'win32',
  });
  if (status !== 0) giveUp('The packages could not be installed. Is there a network?');
}

/** Runs a package's tool, and ends with it when it fails. @param {string} tool @param {string[]} args @param {NodeJS.ProcessEnv} [env] */
export function run(tool, args, env) {
  const { status } = spawnSync(`${root}node_modules/.bin/${tool}`, args, {
    cwd: root,
    stdio: 'inherit',
    env: { ...process.env, ...env },
    shell: process.platform === 'win32',
  });
  if (status !== 0) process.exit(status ?? 1);
}

/** @param {string} file */
function runs(file) {
  try {
    accessSync(file, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

/** @param {string[]} names */
function onPath(...names) {
  const folders = (process.env.PATH ?? '').split(delimiter);
  return names.flatMap(name => folders.map(folder => join(folder, name))).find(runs);
}

// The one without a window needs half the work for the same page.
const browserOnPath = () =>
  onPath('chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome', 'chrome');

/**
 * Debian's packages, where that is allowed.
 * @param {string[]} packages
 */
function install(...packages) {
  if (process.getuid?.() !== 0 || !runs('/usr/bin/apt-get')) return;
  console.log(`Installing ${packages.join(' and ')}…`);
  spawnSync('apt-get', ['update', '-qq'], { stdio: 'inherit' });
  spawnSync('apt-get', ['install', '-y', '-qq', ...packages], {
    stdio: ['ignore', 'ignore', 'inherit'],
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
  });
}

/** The Chromium that the tests drive: the setting CHROMIUM, one on PATH, or Debian's, installed when that is allowed. */
export function findBrowser() {
  const set = process.env.CHROMIUM;
  if (set) {
    if (runs(set)) return set;
    giveUp(`CHROMIUM names ${set}, which can't be run.`);
  }
  if (!browserOnPath()) install('chromium-headless-shell');
  const found = browserOnPath();
  if (found) return found;
  giveUp(
    'The tests need Chromium. Install it (on Debian: apt-get install chromium-headless-shell), or name its program in CHROMIUM.',
  );
}

/** Whether the journey on an iPhone can be made: in Debian's WebKit, on a screen that nobody sees. */
export function findWebKit() {
  const isHere = () => Boolean(onPath('WebKitWebDriver') && onPath('Xvfb'));
  if (!isHere()) install('webkit2gtk-driver', 'xvfb');
  if (isHere()) return true;
  console.warn(
    'The journey on an iPhone is skipped. It needs Debian with: apt-get install webkit2gtk-driver xvfb',
  );
  return false;
}
