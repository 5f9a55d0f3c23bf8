import { installPackages, root } from './prepare.mjs';

installPackages();
const { packApp } = await import('./pack.mjs');
await packApp(`${root}dist`, process.argv[2]);
console.log('The app is in dist/. Fill in config.js there before a native shell packages it.');
