import path from 'node:path';
import { memoize, sortBy, sumBy } from 'es-toolkit';
import { broadcastAll } from '../../bridge/main/index.ts';
import { announceThumbnail, type ShownThumbnail } from './shownThumbnail.ts';
import { WaitingLine } from './waitingLine.ts';

interface QueueOptions {
  /**
   * Null when there can't be a thumbnail, or when it would take too much for one that nobody looks at. Calls `onRead`
   * once the file's disk is no longer needed.
   */
  make: (filePath: string, isInView: boolean, onRead: () => void) => Promise<ShownThumbnail | null>;
  isHeavy: (filePath: string) => boolean;
  /** How many files like this heavy one may be worked on side by side. Asked again at each use. */
  workersFor: (filePath: string) => number;
  /** How many other files may be worked on side by side. */
  cores: number;
  /** The disk of a file or folder. While one doesn't answer, its files wait, and hold up no others. */
  diskOf: (place: string) => Disk;
  /** Called after every hundredth file. */
  afterHundred: () => void;
}

interface Disk {
  readonly state: string;
}

/**
 * How many files of a disk are read at a time: enough for a fast one to keep all cores busy. On a slow one, more of them
 * would only take longer each.
 */
const READ_AT_ONCE = 4;

/** The files of a disk that wait. */
interface Line {
  disk: Disk;
  /** Those that come first, and whether they are in view. */
  urgent: Map<string, boolean>;
  /** The others, as they came. */
  waiting: WaitingLine;
  /** Heavy files whose turn has come, and that let the simple ones go first. */
  passed: WaitingLine;
}

/** How many urgent files are looked at for one that there is room for. Thousands can have changed. */
const MOST_LOOKED_AT = 100;

interface Pause {
  isWanted: () => boolean;
}

/** Pages may send anything, and an entry that is no path would block the head of the queue for ever. */
const isPath = (sent: unknown) => typeof sent === 'string';

/**
 * The files that wait for a thumbnail: the urgent ones first, the others as they came, the simple ones before the heavy
 * ones. Disks share the cores, so that a slow one leaves some to the others. Each thumbnail is made once in a run, and
 * the result is broadcast.
 */
export class ThumbnailQueue {
  readonly #options: QueueOptions;
  readonly #lines = new Map<Disk, Line>();
  /** The files that are worked on, each with the cores that it counts for. */
  readonly #running = new Map<string, { disk: Disk; cores: number; isBeingRead: boolean }>();
  /** Files that have changed while they were worked on. */
  readonly #outdated = new Set<string>();
  readonly #done = new Set<string>();
  readonly #pauses = new Set<Pause>();
  #queued = 0;
  #finished = 0;

  constructor(options: QueueOptions) {
    this.#options = options;
  }

  /** Files that are done are left out, unless they shall be tried again. */
  add(filePaths: readonly string[], retry: boolean): void {
    const lineOf = memoize((folder: string) => this.#lineOf(folder));
    for (const filePath of filePaths.filter(isPath)) {
      if (retry) this.#done.delete(filePath);
      if (this.#done.has(filePath) || this.#isKnown(filePath)) continue;
      lineOf(path.dirname(filePath)).waiting.add(filePath);
      this.#queued++;
    }
    this.#start();
  }

  /** Takes the files in view next, in the given order. */
  prioritize(filePaths: readonly string[]): void {
    this.#putFirst(filePaths, true);
  }

  /** Makes the thumbnails of files that have changed next, also if they were made before. */
  renew(filePaths: readonly string[]): void {
    for (const filePath of filePaths) {
      this.#done.delete(filePath);
      if (this.#running.has(filePath)) this.#outdated.add(filePath);
    }
    this.#putFirst(filePaths, false);
  }

  /**
   * Queues the file of a card that asks for its thumbnail: before files that merely wait, but after those that are
   * known to be in view.
   */
  request(filePath: string): void {
    if (!isPath(filePath)) return;
    this.#done.delete(filePath);
    if (this.#running.has(filePath)) return;
    if (!this.#isKnown(filePath)) this.#queued++;
    const { urgent } = this.#lineOf(filePath);
    if (!urgent.has(filePath)) this.#leaveLines(filePath);
    urgent.set(filePath, true);
    this.#start();
  }

  /** Starts no further file until the returned function is called, or the pause is not wanted any more. */
  pause(isWanted = () => true): () => void {
    const pause = { isWanted };
    this.#pauses.add(pause);
    return () => {
      this.#pauses.delete(pause);
      this.#start();
    };
  }

  /** To be called when a disk has stopped answering, or answers again. */
  diskStateChanged(): void {
    this.#start();
  }

  #lineOf(place: string): Line {
    const disk = this.#options.diskOf(place);
    const line = this.#lines.get(disk) ?? {
      disk,
      urgent: new Map(),
      waiting: new WaitingLine(),
      passed: new WaitingLine(),
    };
    this.#lines.set(disk, line);
    return line;
  }

  #isKnown(filePath: string): boolean {
    if (this.#running.has(filePath)) return true;
    for (const { urgent, waiting, passed } of this.#lines.values())
      if (urgent.has(filePath) || waiting.has(filePath) || passed.has(filePath)) return true;
    return false;
  }

  #leaveLines(filePath: string): void {
    for (const { urgent, waiting, passed } of this.#lines.values())
      for (const files of [urgent, waiting, passed]) files.delete(filePath);
  }

  #putFirst(filePaths: readonly string[], areInView: boolean): void {
    const wanted = filePaths.filter(
      (filePath) => isPath(filePath) && !this.#done.has(filePath) && !this.#running.has(filePath),
    );
    const lineOf = memoize((folder: string) => this.#lineOf(folder));
    for (const [line, files] of Map.groupBy(wanted, (filePath) => lineOf(path.dirname(filePath)))) {
      const first = new Map(files.map((file) => [file, areInView || line.urgent.get(file) === true]));
      for (const file of first.keys()) {
        if (!this.#isKnown(file)) this.#queued++;
        this.#leaveLines(file);
      }
      line.urgent = new Map([...first, ...line.urgent]);
    }
    this.#start();
  }

  #start(): void {
    for (const pause of this.#pauses) if (!pause.isWanted()) this.#pauses.delete(pause);
    while (this.#pauses.size === 0) {
      const filePath = this.#next();
      if (filePath === undefined) return;
      const isInView = this.#lines.values().some(({ urgent }) => urgent.get(filePath) === true);
      this.#leaveLines(filePath);
      void this.#runBatchWorker(filePath, isInView);
    }
  }

  /** The next file that there is room for. None passes the urgent ones, unless these wait for their disk. */
  #next(): string | undefined {
    if (!this.#hasRoomFor(1)) return undefined;
    const { isHeavy } = this.#options;
    const fits = (filePath: string) => this.#hasRoomFor(this.#coresFor(filePath));
    const lines = this.#freeLines();
    const urgent = lines.values().flatMap((line) => line.urgent.keys());
    const { value: first, done: isNothingUrgent } = urgent.next();
    if (!isNothingUrgent) return fits(first) ? first : urgent.take(MOST_LOOKED_AT).find(fits);

    for (const { waiting, passed } of lines) {
      for (let next = waiting.first(); next !== undefined; next = waiting.first()) {
        if (!isHeavy(next)) return next;
        waiting.delete(next);
        passed.add(next);
      }
    }
    return lines.map(({ passed }) => passed.first()).find((next) => next !== undefined && fits(next));
  }

  /** The lines of the disks that another file can be read from. The disk with the fewest files under way comes first. */
  #freeLines(): Line[] {
    const running = Map.groupBy(this.#running.values(), ({ disk }) => disk);
    const isFree = ({ disk }: Line) =>
      isAwake(disk) && sumBy(running.get(disk) ?? [], (each) => Number(each.isBeingRead)) < READ_AT_ONCE;
    return sortBy([...this.#lines.values()].filter(isFree), [({ disk }) => running.get(disk)?.length ?? 0]);
  }

  /** A heavy file takes a worker's share of the cores, any other a single core. */
  #coresFor(filePath: string): number {
    const { cores, isHeavy, workersFor } = this.#options;
    return isHeavy(filePath) ? cores / workersFor(filePath) : 1;
  }

  #hasRoomFor(cores: number): boolean {
    const taken = sumBy([...this.#running.values()], (each) => (isAwake(each.disk) ? each.cores : 0));
    // Thirds and sevenths don't add up exactly.
    return taken + cores <= this.#options.cores + 1e-6;
  }

  async #runBatchWorker(filePath: string, isInView: boolean): Promise<void> {
    const { make, isHeavy, afterHundred, diskOf } = this.#options;
    // A heavy file is read by the program that decodes it. Few of them are worked on at a time anyway.
    const work = { disk: diskOf(filePath), cores: this.#coresFor(filePath), isBeingRead: !isHeavy(filePath) };
    this.#running.set(filePath, work);
    const onRead = () => {
      work.isBeingRead = false;
      this.#start();
    };
    const thumbnail = await make(filePath, isInView, onRead).catch((error) => {
      console.error(`[thumb-batch] ${filePath}:`, error);
      return null;
    });
    this.#running.delete(filePath);
    this.#done.add(filePath);
    if (this.#outdated.delete(filePath)) this.renew([filePath]);

    this.#finished++;
    announceThumbnail(filePath, thumbnail);
    if (this.#finished % 10 === 0) broadcastAll('onThumbnailBatchProgress', this.#finished / this.#queued);
    if (this.#finished % 100 === 0) afterHundred();
    this.#start();
    if (this.#isDone()) broadcastAll('onThumbnailBatchComplete');
  }

  /** Also when only files are left whose disks don't answer. */
  #isDone(): boolean {
    return this.#running.size === 0 && this.#next() === undefined;
  }
}

const isAwake = ({ state }: Disk) => state === 'answering';
