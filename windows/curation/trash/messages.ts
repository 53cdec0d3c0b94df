import { createStore } from 'zustand/vanilla';
import type { LabelKey, Translate } from '../../i18n/index.ts';

export type Text = (t: Translate) => string;

/** A file that a message is about. */
export interface NamedFile {
  /** By which its thumbnail is known. */
  filePath: string;
  fileName: string;
  /** Why nothing was done with it, as far as that is known. */
  reason?: LabelKey;
}

interface Notice {
  /** Its first line is the title. */
  text: Text;
  files?: readonly NamedFile[];
  /** What also matters, below the files. */
  note?: Text;
}

interface Question extends Notice {
  /** What is done when the user agrees. */
  action: LabelKey;
  /** Nothing brings back what the user agrees to lose. */
  isForGood?: boolean;
}

export interface Message extends Notice, Partial<Omit<Question, keyof Notice>> {
  id: number;
  answer: (isAgreed: boolean) => void;
}

/** What the user is still to read, the first one on show: work that ends may have to tell something meanwhile. */
export const messages = createStore<readonly Message[]>(() => []);

let lastId = 0;

export const ask = (question: Question): Promise<boolean> => show(question);
export const tell = (notice: Notice): Promise<unknown> => show(notice);

function show(content: Notice | Question): Promise<boolean> {
  return new Promise((resolve) => {
    const answer = (isAgreed: boolean) => {
      messages.setState((all) => all.filter((other) => other !== message), true);
      resolve(isAgreed);
    };
    const message: Message = { ...content, id: ++lastId, answer };
    messages.setState((all) => [...all, message], true);
  });
}
