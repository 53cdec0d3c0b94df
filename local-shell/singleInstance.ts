// One instance for each user-data folder: a file there says who holds it, and where a second launch reports.
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { request } from 'node:http';
import path from 'node:path';
import { json } from 'node:stream/consumers';
import { loopbackOrigin, serve } from './loopback.ts';

export interface Launch {
  readonly argv: string[];
  readonly workingDirectory: string;
}

interface Holder {
  readonly pid: number;
  readonly origin: string;
}

/** Answers false when another instance holds the folder. That one is then notified of this launch. */
export function holdFolder(folder: string, onSecondLaunch: (launch: Launch) => void): boolean {
  const file = path.join(folder, 'local-shell-instance.json');
  const own: Holder = { pid: process.pid, origin: loopbackOrigin('instance') };
  serve('instance', async (incoming, response) => {
    onSecondLaunch((await json(incoming)) as Launch);
    response.end();
  });

  mkdirSync(folder, { recursive: true });
  for (;;) {
    try {
      writeFileSync(file, JSON.stringify(own), { flag: 'wx', mode: 0o600 });
      process.once('exit', () => rmSync(file, { force: true }));
      return true;
    } catch (error) {
      if (!(error instanceof Error && 'code' in error && error.code === 'EEXIST')) throw error;
    }
    const holder = holderIn(file);
    if (holder?.pid === process.pid) return true;
    if (holder && isShell(holder.pid)) {
      handedOver = handOver(holder);
      return false;
    }
    // Left behind by an instance that was killed.
    rmSync(file, { force: true });
  }
}

/** The process waits for this before it ends. */
export let handedOver: Promise<void> = Promise.resolve();

function holderIn(file: string): Holder | undefined {
  try {
    return JSON.parse(readFileSync(file, 'utf8'));
  } catch {
    return undefined;
  }
}

/** Whether the process runs, and is not another program that was given the same number since. */
function isShell(pid: number): boolean {
  try {
    process.kill(pid, 0);
    return (
      process.platform !== 'linux' || readFileSync(`/proc/${pid}/cmdline`, 'utf8').includes('local-shell')
    );
  } catch {
    return false;
  }
}

function handOver({ origin }: Holder): Promise<void> {
  const { host, port } = new URL(origin);
  const launch: Launch = { argv: process.argv, workingDirectory: process.cwd() };
  return new Promise((resolve) => {
    request({ host: '127.0.0.1', port, headers: { host }, method: 'POST' }, (response) => {
      response.resume().on('end', resolve);
    })
      .on('error', (error) => {
        console.error('The running instance did not answer:', error.message);
        resolve();
      })
      .end(JSON.stringify(launch));
  });
}
