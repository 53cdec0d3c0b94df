import { broadcastAll } from '../../bridge/main/index.ts';

export interface QueueOptions {
  /** Answers where the thumbnail is; null when there can't be one. */
  make: (filePath: string) => Promise<string | null>;
  isHeavy: (filePath: string) => boolean;
  /** How many heavy files may be worked on side by side. Asked again at each use. */
  workers: () => number;
  /** How many other files may be. */
  cores: number;
  /** Called after every hundredth file. */
  afterHundred: () => void;
}

interface Pause {
  isWanted: () => boolean;
}

/** Pages may send anything, and an entry that is no path would block the head of the queue for ever. */
const isPath = (sent: unknown) => typeof sent === 'string';

/**
 * The files that wait for a thumbnail: those in view first, the others as they came. Each is made once in a run, and
 * the result is broadcast.
 */
export class ThumbnailQueue {
  readonly #options: QueueOptions;
  readonly #waiting = new Set<string>();
  /**
   * Kept between calls: a new iterator is slow on a large Set from which many leading entries were deleted.
   */
  #upNext = this.#waiting.values();
  #priority = new Set<string>();
  readonly #running = new Set<string>();
  /** Files that have changed while they were worked on. */
  readonly #outdated = new Set<string>();
  #heavy = 0;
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

  /** Takes these files next, in the given order: with `retry` those that have changed, too. */
  prioritize(filePaths: readonly string[], retry = false): void {
    const next = new Set<string>();
    for (const filePath of filePaths.filter(isPath)) {
      if (retry) this.#done.delete(filePath);
      if (retry && this.#running.has(filePath)) this.#outdated.add(filePath);
      if (this.#done.has(filePath) || this.#running.has(filePath)) continue;
      if (!this.#isKnown(filePath)) this.#queued++;
      this.#waiting.delete(filePath);
      next.add(filePath);
    }
    for (const filePath of this.#priority) next.add(filePath);
    this.#priority = next;
    this.#start();
  }

  /** For a card that asks by itself: before what merely waits, but after those that are known to be in view. */
  request(filePath: string): void {
    if (!isPath(filePath)) return;
    this.#done.delete(filePath);
    if (this.#priority.has(filePath) || this.#running.has(filePath)) return;
    if (!this.#waiting.delete(filePath)) this.#queued++;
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

  #isKnown(filePath: string): boolean {
    return this.#waiting.has(filePath) || this.#priority.has(filePath) || this.#running.has(filePath);
  }

  #start(): void {
    for (const pause of this.#pauses) if (!pause.isWanted()) this.#pauses.delete(pause);
    while (this.#pauses.size === 0) {
      const filePath = this.#next();
      if (filePath === undefined) return;
      this.#priority.delete(filePath);
      void this.#runBatchWorker(filePath);
    }
  }

  /** The first that there is room for: a heavy file that has to wait does not hold up the simple ones behind it. */
  #next(): string | undefined {
    if (this.#priority.size === 0) {
      const filePath = this.#upNext.next().value ?? this.#restart().next().value;
      if (filePath === undefined) return undefined;
      this.#waiting.delete(filePath);
      this.#priority.add(filePath);
    }
    for (const filePath of this.#priority) if (this.#hasRoomFor(filePath)) return filePath;
    return undefined;
  }

  /** An iterator that has reached the end does not see what is added later. */
  #restart() {
    this.#upNext = this.#waiting.values();
    return this.#upNext;
  }

  /** A heavy file takes a worker's share of the cores, any other a single core. */
  #hasRoomFor(filePath: string): boolean {
    const { cores, isHeavy } = this.#options;
    const simple = this.#running.size - this.#heavy;
    const isSimple = !isHeavy(filePath);
    if (this.#running.size === 0 || (isSimple && this.#heavy === 0)) return simple < cores;
    const workers = this.#options.workers();
    return this.#heavy * cores + simple * workers + (isSimple ? workers : cores) <= workers * cores;
  }

  async #runBatchWorker(filePath: string): Promise<void> {
    const { make, isHeavy, afterHundred } = this.#options;
    const share = isHeavy(filePath) ? 1 : 0;
    this.#running.add(filePath);
    this.#heavy += share;
    const thumbPath = await make(filePath).catch((error) => {
      console.error(`[thumb-batch] ${filePath}:`, error);
      return null;
    });
    this.#running.delete(filePath);
    this.#heavy -= share;
    this.#done.add(filePath);
    if (this.#outdated.delete(filePath)) this.prioritize([filePath], true);

    this.#finished++;
    broadcastAll('onThumbnailGenerated', { filePath, success: thumbPath !== null, thumbPath });
    if (this.#finished % 10 === 0) broadcastAll('onThumbnailBatchProgress', this.#finished / this.#queued);
    if (this.#finished % 100 === 0) afterHundred();
    if (this.#running.size + this.#priority.size + this.#waiting.size === 0)
      broadcastAll('onThumbnailBatchComplete');
    this.#start();
  }
}
