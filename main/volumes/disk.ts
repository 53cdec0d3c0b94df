import { withTimeLimit } from '../../common/base/withTimeLimit.ts';
import { MOST_THREADS_IN_LINE, THREADS_IN_LINE } from '../threads.ts';
import { volumeSystem } from './system.ts';

/** How long a disk or share that sleeps may take to answer. For callers that would otherwise take it for absent. */
export const WAKE_LIMIT_MS = 20_000;
/** A disk that has given no answer for so long sleeps or is gone. Work that can wait leaves it alone meanwhile. */
export const SLOW_MS = 2_000;
/** A question that takes longer holds up no others, since the file may never answer. */
const STUCK_MS = 60_000;

/** The error that callers get while a disk is silent, also for what they have asked before. */
export class SilentDisk extends Error {
  readonly code = 'ETIMEDOUT';
}

/** What a question asks for: a fact, such as a file's size, or some of a file's content, maybe for a mere thumbnail. */
export type Topic = keyof typeof THREADS_IN_LINE;
const TOPICS: readonly Topic[] = ['fact', 'content', 'thumbnail'];

interface Question {
  filePath: string;
  askedAt: number;
  ask(): void;
  giveUp(): void;
}

const isStuck = ({ askedAt }: Question) => performance.now() - askedAt > STUCK_MS;

const newLines = (): Record<Topic, Set<Question>> => ({
  fact: new Set(),
  content: new Set(),
  thumbnail: new Set(),
});

const questionsIn = (lines: Record<Topic, Set<Question>>) =>
  Object.values(lines).flatMap((line) => [...line]);

/** A disk with a line for each topic. A slow one takes seconds for content, and answers short questions meanwhile. */
export class Disk {
  /** A slow disk has answered nothing for some seconds, a silent one for so long that nobody waits for it any more. */
  state: 'answering' | 'slow' | 'silent' = 'answering';
  readonly #folder: string;
  readonly #onState: () => void;
  readonly #waiting = newLines();
  /** Questions that the disk has not answered yet. Each keeps a thread, even when its caller has given up. */
  readonly #asked = newLines();
  #thumbnailPauses = 0;
  #hasAnswered = () => {};
  #isWatched = false;
  #isFolderAsked = false;

  /** The folder is there whenever the disk is. */
  constructor(folder: string, onState: () => void) {
    this.#folder = folder;
    this.#onState = onState;
  }

  ask<Answer>(filePath: string, topic: Topic, question: () => Promise<Answer>): Promise<Answer> {
    const silence = () => new SilentDisk(`"${this.#folder}" does not answer`);
    if (this.state === 'silent') return Promise.reject(silence());
    return new Promise((resolve, reject) => {
      const asked: Question = {
        filePath,
        askedAt: Number.POSITIVE_INFINITY,
        ask: () => {
          asked.askedAt = performance.now();
          void question()
            .then(resolve, reject)
            .finally(() => {
              this.#asked[topic].delete(asked);
              this.#hasAnswered();
              this.#askNext();
            });
        },
        giveUp: () => reject(silence()),
      };
      this.#waiting[topic].add(asked);
      this.#askNext();
    });
  }

  /** Reads nothing more for thumbnails until the returned function is called. */
  pauseThumbnails(): () => void {
    this.#thumbnailPauses++;
    return () => {
      this.#thumbnailPauses--;
      this.#askNext();
    };
  }

  /** The questions that keep a thread. */
  asked(): Question[] {
    return questionsIn(this.#asked);
  }

  /** Whether this file has not answered for so long that it may never do so. */
  isStuckAt(filePath: string): boolean {
    return this.asked().some((question) => question.filePath === filePath && isStuck(question));
  }

  #askNext(): void {
    for (const topic of TOPICS) {
      if (topic === 'thumbnail' && this.#thumbnailPauses > 0) continue;
      const [waiting, asked] = [this.#waiting[topic], this.#asked[topic]];
      for (const question of waiting) {
        const stuck = [...asked].filter(isStuck).length;
        if (asked.size >= Math.min(THREADS_IN_LINE[topic] + stuck, MOST_THREADS_IN_LINE)) break;
        waiting.delete(question);
        asked.add(question);
        question.ask();
      }
    }
    if (!this.#isWatched) void this.#watch();
  }

  /** Finds out whether the disk still answers, for as long as it is asked. */
  async #watch(): Promise<void> {
    this.#isWatched = true;
    while (this.asked().length > 0) {
      // A question that has got stuck makes room for another.
      this.#askNext();
      if (await withTimeLimit(SLOW_MS / 2, this.#nextAnswer())) continue;
      // A single file can take long, or never answer, on a disk that is awake.
      this.#askForFolder();
      if (await withTimeLimit(SLOW_MS / 2, this.#nextAnswer())) continue;
      this.#become('slow');
      if (!(await withTimeLimit(WAKE_LIMIT_MS - SLOW_MS, this.#nextAnswer()))) {
        this.#become('silent');
        for (const question of [...this.asked(), ...questionsIn(this.#waiting)]) question.giveUp();
        for (const waiting of Object.values(this.#waiting)) waiting.clear();
        await this.#nextAnswer();
      }
      this.#become('answering');
    }
    this.#isWatched = false;
  }

  #nextAnswer(): Promise<true> {
    return new Promise((resolve) => {
      this.#hasAnswered = () => resolve(true);
    });
  }

  #askForFolder(): void {
    if (this.#isFolderAsked) return;
    this.#isFolderAsked = true;
    const note = () => {
      this.#isFolderAsked = false;
      this.#hasAnswered();
    };
    void volumeSystem().access(this.#folder).then(note, note);
  }

  #become(state: Disk['state']): void {
    this.state = state;
    if (state === 'silent') console.warn(`[volumes] "${this.#folder}" does not answer`);
    this.#onState();
  }
}
