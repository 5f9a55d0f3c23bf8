// `npm run bundle`: the screens as a file that a site delivers, signed with the key that BUNDLE_PRIVATE_KEY names.
import { spawnSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { bundleOf, readKey, signBundle } from './codeBundle.mjs';
import { installPackages, root, version } from './prepare.mjs';

/** @param {Parameters<typeof bundleOf>[1]} details */
async function packBundle(details) {
  installPackages();
  const { packScreens } = await import('./pack.mjs');
  const folder = mkdtempSync(join(tmpdir(), 'daxel-bundle-'));
  try {
    await packScreens(folder, process.argv[2]);
    return await bundleOf(file => readFileSync(join(folder, file), 'utf8'), details);
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}

/** Empty outside a repository. @param {string[]} args */
function git(...args) {
  return spawnSync('git', args, { cwd: root, encoding: 'utf8' }).stdout?.trim() ?? '';
}

try {
  const file = process.env.BUNDLE_PRIVATE_KEY;
  if (!file)
    throw new Error('Name the file of your private key in BUNDLE_PRIVATE_KEY: see docs/site-bundles.md.');
  const { key, publicKey } = readKey(file);
  const { identifier, content } = await packBundle({
    release_version: version,
    commit_hash: git('rev-parse', 'HEAD'),
    project_branch: git('rev-parse', '--abbrev-ref', 'HEAD'),
  });
  const folder = join(root, 'dist-bundle');
  mkdirSync(folder, { recursive: true });
  writeFileSync(join(folder, `${identifier}.json`), signBundle(content, key));
  console.log(`
Deliver              dist-bundle/${identifier}.json
In the site profile  code_bundler_identifier = ${identifier}
In the app's config  var codeBundlePublicKey = '${publicKey}';
`);
} catch (error) {
  console.error(error instanceof Error ? error.message : error);
  process.exit(1);
}
