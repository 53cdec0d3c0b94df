// Whatever concerns all files is done in a thread, so that no request of a phone can hold up the desktop.
import path from 'node:path';
import { Worker } from 'node:worker_threads';
import { debounce } from 'es-toolkit';
import { messageOf } from '../../../common/base/errors.ts';
import { countChanges, watchStillRows } from '../../store/index.ts';
import { userDataFolder } from '../../userDataFolder.ts';
import { connectedPhones } from '../phones.ts';
import type { Changes, catalogQuestions } from './catalogQuestions.ts';

type Questions = typeof catalogQuestions;
type Given<Name extends keyof Questions> =
  Parameters<Questions[Name]> extends [Changes, ...infer Rest] ? Rest : never;

// In the built application the thread's script lies beside the main process's, in tests beside this file.
const script = path.join(import.meta.dirname, `catalogReader${path.extname(import.meta.filename)}`);

/** Set while the catalog is open. */
let stopWatching: (() => void) | undefined;
let fileChanges = 0;
let reader: ReturnType<typeof startReader> | undefined;

/** A scan or an import changes many files in a row. The library is read again once it has been quiet for so long. */
const QUIET_MS = 1500;

const readAheadWhenQuiet = debounce(() => connectedPhones().length > 0 && readAhead(), QUIET_MS);

/** `onLeft` gets the path that a file has left, and the new one, unless the file has left the library. */
export function openCatalog(onLeft: (leftPath: string, newPath: string | null) => void): void {
  stopWatching = watchStillRows((leftPath, newPath) => {
    fileChanges++;
    readAheadWhenQuiet();
    if (leftPath !== null) onLeft(leftPath, newPath);
  });
  readAhead();
}

/** Has the library read before a phone asks for it. */
function readAhead(): void {
  askCatalog('readAhead').catch(
    (error) =>
      stopWatching && console.warn(`[remote-web] the library was not read ahead: ${messageOf(error)}`),
  );
}

export async function closeCatalog(): Promise<void> {
  readAheadWhenQuiet.cancel();
  stopWatching?.();
  stopWatching = undefined;
  const thread = reader?.thread;
  if (!thread) return;
  // The thread is asked to end: terminated while it opens the database, it would take the whole application along.
  const ended = new Promise((resolve) => thread.once('exit', resolve));
  thread.postMessage(null);
  await ended;
}

export function askCatalog<Name extends keyof Questions>(
  name: Name,
  ...given: Given<Name>
): Promise<ReturnType<Questions[Name]>> {
  return new Promise((resolve, reject) => {
    if (!stopWatching) throw new Error('The server has stopped');
    reader ??= startReader();
    const changes: Changes = { files: fileChanges, all: fileChanges + countChanges() };
    reader.thread.postMessage([name, changes, ...given]);
    reader.waiting.push({ resolve, reject });
  });
}

/**
 * Starts the thread, which answers questions in the order in which they came. When it has ended, the next question
 * starts another.
 */
function startReader() {
  const thread = new Worker(script, { workerData: userDataFolder() });
  const waiting: { resolve(answer: unknown): void; reject(error: Error): void }[] = [];
  thread.on('message', ({ answer, failure }) => {
    if (failure === undefined) waiting.shift()?.resolve(answer);
    else waiting.shift()?.reject(new Error(failure));
  });
  thread.on('error', (error) => console.error('[remote-web] the library could not be read:', error));
  thread.once('exit', () => {
    reader = undefined;
    for (const { reject } of waiting) reject(new Error('The reading of the library has ended'));
  });
  return { thread, waiting };
}
