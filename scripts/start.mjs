// `npm start`: the app with its simulated hospitals. PORT changes the port.
import { installPackages, root } from './prepare.mjs';

installPackages();
const port = Number(process.env.PORT || 8080);
const { runnerImport } = await import('vite');
try {
  const { module } = await runnerImport(`${root}demo/server.ts`, {
    root,
    configFile: false,
    logLevel: 'warn',
  });
  console.log(await module.startDemo(port));
} catch (error) {
  if (!(error instanceof Error && 'code' in error && error.code === 'EADDRINUSE')) throw error;
  console.error(`Port ${port} is taken. Choose another one: PORT=${port + 1} npm start`);
  process.exit(1);
}
