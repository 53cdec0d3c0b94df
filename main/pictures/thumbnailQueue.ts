import { sum } from 'es-toolkit';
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
  /** Whether a file's disk does not answer now. Such files wait, and hold up no others. */
  isDiskSlow: (filePath: string) => boolean;
  /** Called after every hundredth file. */
  afterHundred: () => void;
}

interface Pause {
  isWanted: () => boolean;
}

/** Pages may send anything, and an entry that is no path would block the head of the queue for ever. */
const isPath = (sent: unknown) => typeof sent === 'string';

/**
 * The files that wait for a thumbnail: those in view first, the others as they came, the simple ones before the heavy
 * ones. Each is made once in a run, and the result is broadcast.
 */
export class ThumbnailQueue {
  readonly #options: QueueOptions;
  readonly #waiting = new WaitingLine();
  /** Heavy files whose turn has come, and that let the simple ones go first. */
  readonly #passed = new WaitingLine();
  /** Files whose turn has come, but whose disks did not answer. */
  readonly #asleep = new Set<string>();
  #priority = new Set<string>();
  /** The files that are worked on, each with the cores that it counts for. */
  readonly #running = new Map<string, number>();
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
    for (const filePath of filePaths.filter(isPath)) {
      if (retry) this.#done.delete(filePath);
      if (this.#done.has(filePath) || this.#isKnown(filePath)) continue;
      this.#waiting.add(filePath);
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
    for (const filePath of this.#asleep) {
      if (this.#options.isDiskSlow(filePath)) continue;
      this.#asleep.delete(filePath);
      this.#waiting.add(filePath);
    }
    this.#start();
  }

  #isKnown(filePath: string): boolean {
    return this.#allFiles().some((files) => files.has(filePath));
  }

  #allFiles() {
    return [this.#waiting, this.#passed, this.#asleep, this.#priority, this.#running];
  }

  #leaveLines(filePath: string): boolean {
    return [this.#waiting, this.#passed, this.#asleep].some((files) => files.delete(filePath));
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
    const { isHeavy, isDiskSlow } = this.#options;
    const fits = (filePath: string) => this.#hasRoomFor(this.#coresFor(filePath));
    const inView = this.#priority.values().filter((filePath) => !isDiskSlow(filePath));
    const { value: first, done: isNothingInView } = inView.next();
    if (!isNothingInView) return fits(first) ? first : inView.find(fits);

    for (;;) {
      const next = this.#firstAwake(this.#waiting);
      if (next === undefined) break;
      if (!isHeavy(next)) return next;
      this.#waiting.delete(next);
      this.#passed.add(next);
    }
    const passed = this.#firstAwake(this.#passed);
    return passed !== undefined && fits(passed) ? passed : undefined;
  }

  /** The first file of the line whose disk answers. The files before it are set aside. */
  #firstAwake(line: WaitingLine): string | undefined {
    for (;;) {
      const first = line.first();
      if (first === undefined || !this.#options.isDiskSlow(first)) return first;
      line.delete(first);
      this.#asleep.add(first);
    }
  }

  /** A heavy file takes a worker's share of the cores, any other a single core. */
  #coresFor(filePath: string): number {
    const { cores, isHeavy, workersFor } = this.#options;
    return isHeavy(filePath) ? cores / workersFor(filePath) : 1;
  }

  #hasRoomFor(cores: number): boolean {
    const { isDiskSlow } = this.#options;
    const working = [...this.#running].map(([filePath, its]) => (isDiskSlow(filePath) ? 0 : its));
    // Thirds and sevenths don't add up exactly.
    return sum(working) + cores <= this.#options.cores + 1e-6;
  }

  async #runBatchWorker(filePath: string, isInView: boolean): Promise<void> {
    const { make, afterHundred } = this.#options;
    this.#running.set(filePath, this.#coresFor(filePath));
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
    const isEmpty = [this.#waiting, this.#passed, this.#running].every(({ size }) => size === 0);
    return isEmpty && this.#priority.values().every(this.#options.isDiskSlow);
  }
}
