// For development: the pages come from Vite's server and follow every change,
// and the application starts again when its main process or its preload changed.
import type { ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { build, createServer, type InlineConfig } from 'vite';
import { mainProcess, pages, phonePage, preload } from './build.ts';
import { startApplication } from './electron.ts';
import { writeLensDatabase } from './lensDatabase.ts';

let application: ChildProcess | undefined;
/**
 * Restarts are chained, so that one waits for the one before it and two never overlap.
 */
let restarted = Promise.resolve();
/**
 * Holds both from the beginning, so the application first starts when both builds have ended.
 */
const building = new Set([mainProcess, preload]);

writeLensDatabase();
const server = await createServer(pages);
await server.listen();
const address = new URL(server.resolvedUrls?.local[0] ?? 'http://localhost:5173').origin;
// Set before the first start, since the application inherits this environment.
process.env.KIVOMA_DEV_SERVER = address;
console.log(`The base controls: ${address}/controls.html`);

await build({ ...phonePage, build: { ...phonePage.build, watch: {} } });
await Promise.all([mainProcess, preload].map(restartOnChange));
// The signal is only passed on: this process ends through `end`, once the application has exited.
process.on('SIGINT', () => application?.kill('SIGINT'));
process.on('SIGTERM', () => application?.kill('SIGTERM'));

async function restartOnChange(config: InlineConfig) {
  const watcher = await build({ ...config, build: { ...config.build, watch: {} } });
  if (!('on' in watcher)) return;
  watcher.on('event', ({ code }) => {
    if (code === 'START') building.add(config);
    if (code === 'END') building.delete(config);
    // When one change rebuilds both, the restart waits for the later of them.
    if (code === 'END' && building.size === 0) restarted = restarted.then(restart);
  });
}

async function restart() {
  if (application) {
    // Without taking `end` off first, the exit of the old application would end this process too.
    application.off('exit', end).kill();
    await once(application, 'exit');
  }
  application = await startApplication(process.argv.slice(2));
  application.on('exit', end);
}

/**
 * The code is null when a signal ended the application, which counts as a failure here.
 */
function end(code: number | null) {
  process.exit(code ?? 1);
}
