import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { createInterface } from 'node:readline';
import { project, shellArguments, shellProgram, withoutDisplay } from '../tests/support/shell.ts';

type Electron = typeof import('electron');

/**
 * Runs a function in the main process of the built application, once its page has loaded. The function can use
 * nothing but what it is given. No test driver is in between: it would read along whatever windows receive, and so
 * be measured itself. The user-data folder is removed afterwards, unless it is to be kept.
 */
export async function inApplication<Given, Result>(
  measure: (electron: Electron, given: Given) => Promise<Result>,
  given: Given,
  userData = mkdtempSync(path.join(tmpdir(), 'kivoma-bench-')),
  isKept = false,
): Promise<Result> {
  const debugging = ['--inspect=0', '--remote-debugging-port=0'];
  const args = [...debugging, ...shellArguments, project, `--user-data-dir=${userData}`];
  const env = { ...process.env, ...withoutDisplay };
  const application = spawn(shellProgram, args, { env, stdio: ['ignore', 'ignore', 'pipe'] });
  const ended = once(application, 'exit');
  const mainProcess = new WebSocket(await debuggerAddress(application.stderr));
  try {
    await once(mainProcess, 'open');
    await run(mainProcess, pageHasLoaded, null);
    return await run(mainProcess, measure, given);
  } finally {
    // A process that is being debugged does not end.
    const isClosed = once(mainProcess, 'close');
    mainProcess.close();
    await isClosed;
    application.kill();
    await ended;
    if (!isKept) rmSync(userData, { recursive: true, force: true });
  }
}

/** Answers with what a script in the main window's page results in. */
export function inPage<Result>(script: string, userData?: string): Promise<Result> {
  return inApplication(
    async ({ BrowserWindow }, given) =>
      BrowserWindow.getAllWindows()[0]?.webContents.executeJavaScript(given),
    script,
    userData,
  );
}

/**
 * The main process prints where its debugger listens, then where the browser's does. Electron is there only after that.
 */
async function debuggerAddress(errorOutput: NodeJS.ReadableStream): Promise<string> {
  let address = '';
  for await (const line of createInterface(errorOutput)) {
    if (line.startsWith('Debugger listening on ')) address = line.slice('Debugger listening on '.length);
    if (line.startsWith('DevTools listening on ')) return address;
  }
  throw new Error('The application ended while it started');
}

async function run<Given, Result>(
  mainProcess: WebSocket,
  work: (electron: Electron, given: Given) => Promise<Result>,
  given: Given,
): Promise<Result> {
  const electron = "process.getBuiltinModule('module').createRequire(process.execPath)('electron')";
  const expression = `(${work})(${electron}, ${JSON.stringify(given)})`;
  const params = { expression, awaitPromise: true, returnByValue: true };
  mainProcess.send(JSON.stringify({ id: 1, method: 'Runtime.evaluate', params }));
  const [{ data }] = await once(mainProcess, 'message');
  const { result, exceptionDetails } = JSON.parse(data).result;
  if (exceptionDetails) throw new Error(exceptionDetails.exception.description);
  return result.value;
}

async function pageHasLoaded({ BrowserWindow }: Electron): Promise<void> {
  const isLoaded = () =>
    BrowserWindow.getAllWindows().some(({ webContents }) => webContents.getURL() && !webContents.isLoading());
  while (!isLoaded()) await new Promise((resolve) => setTimeout(resolve, 20));
}
