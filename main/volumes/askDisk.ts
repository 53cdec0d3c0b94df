// A disk or share that has stopped answering keeps each thread that asks it, for minutes or for good. So whatever reads
// users' files asks through `askDisk`: it gives each disk a few threads only, and gives up a disk that stays silent.

import { AsyncLocalStorage } from 'node:async_hooks';
import { homedir } from 'node:os';
import path from 'node:path';
import { delay } from 'es-toolkit';
import { LruCache } from '../../common/base/lruCache.ts';
import { hasPathPrefix } from '../../common/base/paths.ts';
import { isLibraryOpen, rootOf } from '../store/index.ts';
import { Disk, SLOW_MS, type Topic } from './disk.ts';
import { getMountPoint } from './mountPoint.ts';

const disks = new Map<string, Disk>();
const listeners = new Set<() => void>();
const tellListeners = () => {
  for (const listener of listeners) listener();
};

/** The disk whose question is being worked on. */
const asked = new AsyncLocalStorage<Disk>();

/**
 * The answer to a question that waits for the disk of a file, such as how large the file is. Rejects when the disk is
 * silent. A question may ask the same disk further ones. These don't wait for a free thread: it could be the one that
 * waits for them.
 */
export function askDisk<Answer>(
  filePath: string,
  question: () => Promise<Answer>,
  topic: Topic = 'fact',
): Promise<Answer> {
  const disk = diskOf(filePath);
  return asked.getStore() === disk ? question() : disk.ask(filePath, topic, () => asked.run(disk, question));
}

const questions = () => disks.values().flatMap((disk) => disk.asked());

/** Whether threads work on files. Node knows of what goes past `askDisk`, as all writing does. */
const areThreadsBusy = () =>
  questions().some(() => true) ||
  process.getActiveResourcesInfo().some((name) => /^(FSReq|CloseReq)/.test(name));

/** Waits until threads have done their work on files. Answers false when some go on, maybe for good. */
export async function settleThreads(): Promise<boolean> {
  const end = performance.now() + 2 * SLOW_MS;
  while (areThreadsBusy()) {
    if (performance.now() > end) return false;
    await delay(50);
  }
  return true;
}

/** Whether the disk of a file has not answered for some seconds, so that other work should go first. */
export const isDiskSlow = (filePath: string): boolean => diskOf(filePath).state !== 'answering';

/** Whether the disk of a file has not answered for so long that nobody waits for it any more. */
export const isDiskSilent = (filePath: string): boolean => diskOf(filePath).state === 'silent';

/** Whether a file has not answered for so long that it may never do so, as one that can't be fetched from the cloud. */
export const isFileStuck = (filePath: string): boolean => diskOf(filePath).isStuckAt(filePath);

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

/** The disk of a file, with its state. */
export function diskOf(filePath: string): Disk {
  const folder = diskFolderOf(filePath);
  const disk = disks.get(folder) ?? new Disk(folder, tellListeners);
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
