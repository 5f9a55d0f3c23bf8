// `npm run fix`: mends the format.
import { installPackages, run } from './prepare.mjs';

installPackages();
run('biome', ['check', '--write', ...process.argv.slice(2)]);
