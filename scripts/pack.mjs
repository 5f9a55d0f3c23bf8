// Packs the app as three scripts: `start`, which stays, and `app` and `screens`, which a site can replace.
import { cpSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { isAbsolute, join, relative } from 'node:path';
import { build } from 'vite';
import { root, version } from './prepare.mjs';

/** What the first two scripts hold of `src`; the third has all the rest. They run in this order. */
const scripts = [
  ['ui', 'phone', 'start'],
  ['app.ts', 'app', 'framework', 'signin'],
];

/** @param {string} id */
function placeOf(id) {
  const [src, folder = '', file = ''] = isAbsolute(id) ? relative(root, id).split(/[\\/]/) : [];
  if (src !== 'src') return undefined;
  const script = scripts.findIndex(folders => folders.includes(folder));
  return { folder, file, script: script < 0 ? scripts.length : script };
}

/** From which folders each folder imports. @type {Map<string, Set<string>>} */
const needs = new Map();

/** @param {string} from @param {string} to @returns {boolean} */
function leadsTo(from, to) {
  return from === to || [...(needs.get(from) ?? [])].some(next => leadsTo(next, to));
}

/**
 * Whether an import leads to the script that stays. Refuses one that can't work between the scripts, or that has two areas
 * hang on each other.
 * @param {string} id
 * @param {string} [importer]
 */
function isKept(id, importer = '') {
  const to = placeOf(id);
  const from = placeOf(importer);
  if (!to || !from) return false;
  const [target, source] = [id, importer].map(file => relative(root, file));
  if (to.folder === 'earlierinbox' && from.folder !== 'earlierinbox') {
    throw new Error(`${source} can't import ${target}: only who wants the earlier inbox carries it`);
  }
  if (to.script > from.script) {
    throw new Error(
      `${source} can't import ${target}, which a later script brings: use screenClass() or the mediator`,
    );
  }
  const needed = needs.get(from.folder) ?? new Set();
  needs.set(from.folder, needed);
  if (to.folder !== from.folder && !needed.has(to.folder)) {
    if (leadsTo(to.folder, from.folder)) {
      throw new Error(
        `${source} can't import ${target}: src/${to.folder} hangs on src/${from.folder} already`,
      );
    }
    needed.add(to.folder);
  }
  if (to.script > 0 || from.script === 0) return false;
  if (to.file && to.file !== 'index.ts') {
    throw new Error(`${target} is part of the script that stays: ${source} must import src/${to.folder}`);
  }
  return true;
}

/** @type {import('vite').InlineConfig} */
const config = {
  root,
  configFile: false,
  logLevel: 'warn',
  publicDir: false,
  define: { 'process.env.NODE_ENV': '"production"' },
};

/**
 * @param {string} name
 * @param {string} entry
 * @param {string} outDir
 * @param {import('vite').Rolldown.RolldownOptions} rolldownOptions
 */
export async function pack(name, entry, outDir, rolldownOptions) {
  await build({
    ...config,
    build: {
      outDir,
      emptyOutDir: false,
      cssCodeSplit: false,
      target: 'es2022',
      lib: {
        entry,
        formats: ['iife'],
        name: `DAXEL_${name}`,
        fileName: () => `${name}.js`,
        cssFileName: name,
      },
      rolldownOptions,
    },
  });
}

/**
 * The first line of a script that a site may deliver: in an installed app that lacks something of what it imports, the
 * script fails at once, and the packaged screens come back, before anybody has signed in.
 * @param {string} file
 */
function checkOfToolkit(file) {
  const needed = [...readFileSync(file, 'utf8').matchAll(/^import \{(.+)\} from "(.+)";$/gm)].flatMap(
    ([, names = '', from = '']) => {
      const place = placeOf(from);
      return place ? names.split(',').map(name => `${place.folder}.${name.trim().split(' ')[0]}`) : [];
    },
  );
  return `for (const name of ${JSON.stringify(needed.join(' '))}.split(' ')) {
    const [folder, member] = name.split('.');
    if (!(member in DAXEL[folder])) throw new Error('The installed app is too old for these screens: it has no ' + name);
  }`;
}

/**
 * Splits the sources into two modules first, so that `app` exports what `screens` shares with it, libraries included;
 * then makes each a classic script. `src/earlierinbox/screens.ts` brings the earlier inbox with the screens.
 * @param {string} outDir
 */
export async function packScreens(outDir, screens = 'src/screens.ts') {
  await build({
    ...config,
    build: {
      outDir,
      emptyOutDir: false,
      cssCodeSplit: true,
      cssMinify: true,
      minify: false,
      target: 'es2022',
      lib: { entry: { app: 'src/app.ts', screens }, formats: ['es'] },
      rolldownOptions: {
        external: isKept,
        makeAbsoluteExternalsRelative: false,
        preserveEntrySignatures: 'allow-extension',
        output: { minifyInternalExports: false },
      },
    },
  });
  for (const name of ['app', 'screens']) {
    await pack(name, join(outDir, `${name}.js`), outDir, {
      external: (_id, importer) => importer !== undefined,
      output: {
        banner: checkOfToolkit(join(outDir, `${name}.js`)),
        globals: id => {
          const place = placeOf(id);
          return place ? `DAXEL.${place.folder}` : 'DAXEL_app';
        },
      },
    });
  }
}

/** A file of its own, which a site's build can change. */
const versionScript = `// The version of the installed app. Sites compare it with the versions they allow.
var appVersion = '${version}';
`;

/**
 * @param {string} outDir
 * @param {string} [screens]
 */
export async function packApp(outDir, screens) {
  needs.clear();
  rmSync(outDir, { recursive: true, force: true });
  mkdirSync(outDir, { recursive: true });
  cpSync(join(root, 'public'), outDir, { recursive: true });
  writeFileSync(join(outDir, 'version.js'), versionScript);
  await Promise.all([
    pack('start', 'src/start/main.ts', outDir, { external: isKept }),
    packScreens(outDir, screens),
  ]);
}

/**
 * The app, and beside it the simulated phone that takes the place of a native shell.
 * @param {string} outDir
 * @param {string} [screens]
 */
export async function packDemo(outDir, screens) {
  await packApp(outDir, screens);
  await pack('phone', 'demo/phone/main.ts', outDir, {});
}
