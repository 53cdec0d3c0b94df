// A disk or share that has stopped answering keeps each thread that asks it, for minutes or for good. So whatever reads
// users' files asks through `askDisk`: it gives each disk a few threads only, and gives up a disk that stays silent.

import { AsyncLocalStorage } from 'node:async_hooks';
import { homedir } from 'node:os';
import path from 'node:path';
import { delay } from 'es-toolkit';
import { LruCache } from '../../common/base/lruCache.ts';
import { hasPathPrefix } from '../../common/base/paths.ts';
import { withTimeLimit } from '../../common/base/withTimeLimit.ts';
import { isLibraryOpen, rootOf } from '../store/index.ts';
import { THREADS_PER_DISK } from '../threads.ts';
import { getMountPoint } from './mountPoint.ts';
import { volumeSystem } from './system.ts';

/** How long a disk or share that sleeps may take to answer. For callers that would otherwise take it for absent. */
export const WAKE_LIMIT_MS = 20_000;
/** A disk that has given no answer for so long sleeps or is gone. Work that can wait leaves it alone meanwhile. */
const SLOW_MS = 2_000;

/** The error that callers get while a disk is silent, also for what they have asked before. */
export class SilentDisk extends Error {
  readonly code = 'ETIMEDOUT';
}

interface Question {
  askedAt: number;
  ask(): void;
  giveUp(): void;
}

class Disk {
  /** A slow disk has not answered for some seconds, a silent one for so long that nobody waits for it any more. */
  state: 'answering' | 'slow' | 'silent' = 'answering';
  readonly #folder: string;
  /** Questions that the disk has not answered yet. Each keeps a thread, even when its caller has given up. */
  readonly #asked = new Set<Question>();
  readonly #waiting = new Set<Question>();
  #timer: NodeJS.Timeout | undefined;

  constructor(folder: string) {
    this.#folder = folder;
  }

  ask<Answer>(question: () => Promise<Answer>): Promise<Answer> {
    const silence = () => new SilentDisk(`"${this.#folder}" does not answer`);
    if (this.state === 'silent') return Promise.reject(silence());
    return new Promise((resolve, reject) => {
      const asked: Question = {
        askedAt: Number.POSITIVE_INFINITY,
        ask: () => {
          asked.askedAt = performance.now();
          void question()
            .then(resolve, reject)
            .finally(() => this.#hasAnswered(asked));
        },
        giveUp: () => reject(silence()),
      };
      this.#waiting.add(asked);
      this.#askNext();
    });
  }

  isAsked(): boolean {
    return this.#asked.size > 0;
  }

  /**
   * Whether a question has kept its thread for some seconds. It may do so for good, even if the disk answers others.
   */
  holdsThread(): boolean {
    return this.#asked.values().some(({ askedAt }) => performance.now() - askedAt > SLOW_MS);
  }

  #askNext(): void {
    for (const question of this.#waiting) {
      if (this.#asked.size >= THREADS_PER_DISK) break;
      this.#waiting.delete(question);
      this.#asked.add(question);
      question.ask();
    }
    if (this.#asked.size > 0) this.#timer ??= setTimeout(() => this.#becomeSlow(), SLOW_MS);
  }

  #hasAnswered(question?: Question): void {
    if (question) this.#asked.delete(question);
    clearTimeout(this.#timer);
    this.#timer = undefined;
    this.#become('answering');
    this.#askNext();
  }

  #becomeSlow(): void {
    this.#timer = setTimeout(() => void this.#giveUpUnlessThere(), WAKE_LIMIT_MS - 2 * SLOW_MS);
    this.#become('slow');
  }

  /**
   * Asks for the disk's own folder first, since a single file can take long, or never answer, on a disk that is awake.
   */
  async #giveUpUnlessThere(): Promise<void> {
    const timer = this.#timer;
    const answer = volumeSystem()
      .access(this.#folder)
      .catch(() => {})
      .then(() => true);
    const isThere = await withTimeLimit(SLOW_MS, answer);
    if (timer !== this.#timer) return;
    if (isThere) return this.#hasAnswered();
    this.#become('silent');
    for (const question of [...this.#asked, ...this.#waiting]) question.giveUp();
    this.#waiting.clear();
    void answer.then(() => this.#hasAnswered());
  }

  #become(state: Disk['state']): void {
    if (state === this.state) return;
    this.state = state;
    if (state === 'silent') console.warn(`[volumes] "${this.#folder}" does not answer`);
    for (const listener of listeners) listener();
  }
}

const disks = new Map<string, Disk>();
const listeners = new Set<() => void>();

/** The disk whose question is being worked on. */
const asked = new AsyncLocalStorage<Disk>();

/**
 * The answer to a question that waits for the disk of a file, such as what the file holds. Rejects when the disk is
 * silent. A question may ask the same disk further ones. These don't wait for a free thread: it could be the one that
 * waits for them.
 */
export function askDisk<Answer>(filePath: string, question: () => Promise<Answer>): Promise<Answer> {
  const disk = diskOf(filePath);
  return asked.getStore() === disk ? question() : disk.ask(() => asked.run(disk, question));
}

/** Whether some thread waits for a disk, maybe for good. */
export const doThreadsWaitForDisks = (): boolean => disks.values().some((disk) => disk.holdsThread());

/** Waits until threads have their answers, or `doThreadsWaitForDisks` knows that they may never get them. */
export async function settleThreads(): Promise<void> {
  const end = performance.now() + 2 * SLOW_MS;
  while (disks.values().some((disk) => disk.isAsked()) && !doThreadsWaitForDisks() && performance.now() < end)
    await delay(50);
}

const isSomeDiskSlow = () => disks.values().some(({ state }) => state !== 'answering');

/** Whether the disk of a file has not answered for some seconds, so that other work should go first. */
export const isDiskSlow = (filePath: string): boolean =>
  isSomeDiskSlow() && diskOf(filePath).state !== 'answering';

/** Whether the disk of a file has not answered for so long that nobody waits for it any more. */
export const isDiskSilent = (filePath: string): boolean =>
  isSomeDiskSlow() && diskOf(filePath).state === 'silent';

/** Calls the listener when a disk has become slow or silent, or answers again. Returns its removal. */
export function onDiskState(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** Resolves when the work is done, or when the disk has become slow. The work itself goes on. */
export async function untilDiskIsSlow(filePath: string, work: Promise<unknown>): Promise<void> {
  const { promise: slow, resolve } = Promise.withResolvers<void>();
  const look = () => isDiskSlow(filePath) && resolve();
  const remove = onDiskState(look);
  look();
  await Promise.race([work, slow]).finally(remove);
}

function diskOf(filePath: string): Disk {
  const folder = diskFolderOf(filePath);
  const disk = disks.get(folder) ?? new Disk(folder);
  disks.set(folder, disk);
  return disk;
}

const systemDisk = path.parse(homedir()).root;
/** The root of each folder. It is needed several times for each file, mostly of one folder after the other. */
const rootsOfFolders = new LruCache<string>(() => 1_000);

/**
 * The folder that stands for a file's disk: its mount point or, on the system's disk, its root in the library. Shares
 * can be mounted anywhere on the system's disk, and links can lead to them.
 */
export function diskFolderOf(filePath: string): string {
  const mountPoint = getMountPoint(filePath);
  if (mountPoint !== systemDisk || !isLibraryOpen()) return mountPoint;
  const folder = path.dirname(filePath);
  const known = rootsOfFolders.get(folder);
  if (known !== undefined) return known;
  const root = rootOf(filePath)?.folderPath ?? mountPoint;
  // A folder that is in no root yet can become one.
  if (root !== mountPoint && hasPathPrefix(folder, root)) rootsOfFolders.set(folder, root);
  return root;
}
