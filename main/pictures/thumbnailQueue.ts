import path from 'node:path';
import { memoize, sortBy, sumBy } from 'es-toolkit';
import { broadcastAll } from '../../bridge/main/index.ts';
import { announceThumbnail, type ShownThumbnail } from './shownThumbnail.ts';
import { WaitingLine } from './waitingLine.ts';

interface QueueOptions {
  /** Null when there can't be a thumbnail, or when it would take too much for one that nobody looks at. */
  make: (filePath: string, isInView: boolean) => Promise<ShownThumbnail | null>;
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

/** The files of a disk that wait, as they came. */
interface Line {
  waiting: WaitingLine;
  /** Heavy files whose turn has come, and that let the simple ones go first. */
  passed: WaitingLine;
}

interface Pause {
  isWanted: () => boolean;
}

/** Pages may send anything, and an entry that is no path would block the head of the queue for ever. */
const isPath = (sent: unknown) => typeof sent === 'string';

/**
 * The files that wait for a thumbnail: those in view first, the others as they came, the simple ones before the heavy
 * ones. Disks share the cores, so that a slow one leaves some to the others. Each thumbnail is made once in a run, and
 * the result is broadcast.
 */
export class ThumbnailQueue {
  readonly #options: QueueOptions;
  readonly #lines = new Map<Disk, Line>();
  #priority = new Set<string>();
  /** The files that are worked on, each with the cores that it counts for. */
  readonly #running = new Map<string, { disk: Disk; cores: number }>();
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

  /**
   * Takes these files next, in the given order. With `retry`, files that are done are made again, since they have
   * changed.
   */
  prioritize(filePaths: readonly string[], retry = false): void {
    const next = new Set<string>();
    for (const filePath of filePaths.filter(isPath)) {
      if (retry) this.#done.delete(filePath);
      if (retry && this.#running.has(filePath)) this.#outdated.add(filePath);
      if (this.#done.has(filePath) || this.#running.has(filePath)) continue;
      if (!this.#isKnown(filePath)) this.#queued++;
      this.#leaveLines(filePath);
      next.add(filePath);
    }
    for (const filePath of this.#priority) next.add(filePath);
    this.#priority = next;
    this.#start();
  }

  /**
   * Queues the file of a card that asks for its thumbnail: before files that merely wait, but after those that are
   * known to be in view.
   */
  request(filePath: string): void {
    if (!isPath(filePath)) return;
    this.#done.delete(filePath);
    if (this.#priority.has(filePath) || this.#running.has(filePath)) return;
    if (!this.#leaveLines(filePath)) this.#queued++;
    this.#priority.add(filePath);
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

  #lineOf(folder: string): Line {
    const disk = this.#options.diskOf(folder);
    const line = this.#lines.get(disk) ?? { waiting: new WaitingLine(), passed: new WaitingLine() };
    this.#lines.set(disk, line);
    return line;
  }

  #isKnown(filePath: string): boolean {
    if (this.#running.has(filePath) || this.#priority.has(filePath)) return true;
    for (const { waiting, passed } of this.#lines.values())
      if (waiting.has(filePath) || passed.has(filePath)) return true;
    return false;
  }

  #leaveLines(filePath: string): boolean {
    return this.#lines
      .values()
      .some(({ waiting, passed }) => waiting.delete(filePath) || passed.delete(filePath));
  }

  #start(): void {
    for (const pause of this.#pauses) if (!pause.isWanted()) this.#pauses.delete(pause);
    while (this.#pauses.size === 0) {
      const filePath = this.#next();
      if (filePath === undefined) return;
      const isInView = this.#priority.delete(filePath);
      this.#leaveLines(filePath);
      void this.#runBatchWorker(filePath, isInView);
    }
  }

  /** The next file that there is room for. None passes the files in view, unless these wait for their disk. */
  #next(): string | undefined {
    if (!this.#hasRoomFor(1)) return undefined;
    const { isHeavy, diskOf } = this.#options;
    const fits = (filePath: string) => this.#hasRoomFor(this.#coresFor(filePath));
    const inView = this.#priority.values().filter((filePath) => isAwake(diskOf(filePath)));
    const { value: first, done: isNothingInView } = inView.next();
    if (!isNothingInView) return fits(first) ? first : inView.find(fits);

    const lines = this.#awakeLines();
    for (const { waiting, passed } of lines) {
      for (let next = waiting.first(); next !== undefined; next = waiting.first()) {
        if (!isHeavy(next)) return next;
        waiting.delete(next);
        passed.add(next);
      }
    }
    return lines.map(({ passed }) => passed.first()).find((next) => next !== undefined && fits(next));
  }

  /** The lines of the disks that answer. The disk with the fewest files under way comes first. */
  #awakeLines(): Line[] {
    const running = [...this.#running.values()];
    const awake = [...this.#lines].filter(([disk]) => isAwake(disk));
    return sortBy(awake, [([disk]) => running.filter((each) => each.disk === disk).length]).map(
      ([, line]) => line,
    );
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
    const { make, afterHundred, diskOf } = this.#options;
    this.#running.set(filePath, { disk: diskOf(filePath), cores: this.#coresFor(filePath) });
    const thumbnail = await make(filePath, isInView).catch((error) => {
      console.error(`[thumb-batch] ${filePath}:`, error);
      return null;
    });
    this.#running.delete(filePath);
    this.#done.add(filePath);
    if (this.#outdated.delete(filePath)) this.prioritize([filePath], true);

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
