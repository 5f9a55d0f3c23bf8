// `npm start`: the app with its simulated hospitals. PORT changes the port.
import { giveUp, installPackages, root } from './prepare.mjs';

const port = Number(process.env.PORT || 8080);
if (!Number.isInteger(port) || port < 1 || port > 65_535)
  giveUp(`PORT=${process.env.PORT} is no port. Choose one from 1 to 65535: PORT=8081 npm start`);
installPackages();
const { runnerImport } = await import('vite');
try {
  const { module } = await runnerImport(`${root}demo/server.ts`, {
    root,
    configFile: false,
    logLevel: 'warn',
  });
  console.log(await module.startDemo(port));
} catch (error) {
  if (!(error instanceof Error)) throw error;
  if ('path' in error) giveUp(error.message); // the key that BUNDLE_PRIVATE_KEY names, or its bundle
  if (!('code' in error)) throw error;
  if (error.code === 'EACCES')
    giveUp(`Port ${port} is not for everybody. Choose another one: PORT=8081 npm start`);
  if (error.code !== 'EADDRINUSE') throw error;
  giveUp(`Port ${port} is taken. Choose another one: PORT=${port === 65_535 ? 8081 : port + 1} npm start`);
}
