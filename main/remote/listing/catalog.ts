// Whatever concerns all files is done in a thread, so that no request of a phone can hold up the desktop.
import path from 'node:path';
import { Worker } from 'node:worker_threads';
import { countChanges } from '../../store/index.ts';
import { userDataFolder } from '../../userDataFolder.ts';
import type { catalogQuestions } from './catalogQuestions.ts';

type Questions = typeof catalogQuestions;
type Given<Name extends keyof Questions> =
  Parameters<Questions[Name]> extends [number, ...infer Rest] ? Rest : never;

// Built, the reader lies beside the main process's script, and here beside this file.
const script = path.join(import.meta.dirname, `catalogReader${path.extname(import.meta.filename)}`);

let isOpen = false;
let reader: ReturnType<typeof startReader> | undefined;

export function openCatalog(): void {
  isOpen = true;
}

export async function closeCatalog(): Promise<void> {
  isOpen = false;
  await reader?.thread.terminate();
}

export function askCatalog<Name extends keyof Questions>(
  name: Name,
  ...given: Given<Name>
): Promise<ReturnType<Questions[Name]>> {
  return new Promise((resolve, reject) => {
    if (!isOpen) throw new Error('The server has stopped');
    reader ??= startReader();
    reader.thread.postMessage([name, countChanges(), ...given]);
    reader.waiting.push({ resolve, reject });
  });
}

/** It answers in the order in which it was asked. When it has ended, the next question starts another. */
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
