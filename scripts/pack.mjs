// Packs the app as two scripts: `start`, which stays, and `screens`, which a site can replace.
import { cpSync, existsSync, mkdirSync, rmSync } from 'node:fs';
import { isAbsolute, join, relative } from 'node:path';
import { build } from 'vite';
import { root } from './prepare.mjs';

/** The folders of the script that stays; `screens` takes them from the global DAXEL. */
const kept = ['ui', 'phone', 'start'];

/** @param {string} id */
function keptFolder(id) {
  if (!isAbsolute(id)) return undefined;
  const [src, folder, file] = relative(root, id).split(/[\\/]/);
  if (src !== 'src' || !folder || !kept.includes(folder)) return undefined;
  if (file && file !== 'index.ts') {
    throw new Error(`${relative(root, id)} is part of the script that stays: import it from src/${folder}`);
  }
  return folder;
}

/**
 * @param {string} name
 * @param {string} entry
 * @param {string} outDir
 * @param {import('vite').Rolldown.RolldownOptions} rolldownOptions
 */
export async function pack(name, entry, outDir, rolldownOptions) {
  await build({
    root,
    configFile: false,
    logLevel: 'warn',
    publicDir: false,
    define: { 'process.env.NODE_ENV': '"production"' },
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

/** @param {string} outDir */
export async function packStart(outDir) {
  await pack('start', 'src/start/main.ts', outDir, {});
}

/** @param {string} outDir */
export async function packScreens(outDir) {
  await pack('screens', 'src/screens.ts', outDir, {
    external: id => keptFolder(id) !== undefined,
    output: { globals: id => `DAXEL.${keptFolder(id)}` },
  });
}

/** @param {string} outDir */
export async function packApp(outDir) {
  rmSync(outDir, { recursive: true, force: true });
  mkdirSync(outDir, { recursive: true });
  cpSync(join(root, 'public'), outDir, { recursive: true });
  await Promise.all([packStart(outDir), packScreens(outDir)]);
}

/**
 * The app, and beside it the simulated phone that takes the place of a native shell.
 * @param {string} outDir
 */
export async function packDemo(outDir) {
  await packApp(outDir);
  if (existsSync(join(root, 'demo/phone/main.ts'))) await pack('phone', 'demo/phone/main.ts', outDir, {});
}
