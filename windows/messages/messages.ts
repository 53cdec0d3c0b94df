import { createStore } from 'zustand/vanilla';
import type { LabelKey, Translate } from '../i18n/index.ts';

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
  /** The other button, where "Cancel" could be taken for the action. */
  refusal?: LabelKey;
  /** Nothing brings back what the user agrees to lose. */
  isForGood?: boolean;
}

interface TextQuestion extends Question {
  /** What the user is to type, and what stands there first. */
  field: { label: LabelKey; text: string };
}

export interface Message extends Notice, Partial<Omit<TextQuestion, keyof Notice>> {
  id: number;
  /** Whether the user agrees, or what they have typed. */
  answer: (answer: boolean | string) => void;
}

/** What the user is still to read, the first one on show: work that ends may have to tell something meanwhile. */
export const messages = createStore<readonly Message[]>(() => []);

let lastId = 0;

/** Tells the user something that they must not miss. Waiting for it is waiting until they have read it. */
export async function tell(notice: Notice): Promise<void> {
  await show(notice);
}

/** Whether the user agrees. By then the library may have changed: what was asked about may be gone. */
export async function ask(question: Question): Promise<boolean> {
  return (await show(question)) === true;
}

/** What the user types; undefined when they would rather not. */
export async function askForText(question: TextQuestion): Promise<string | undefined> {
  const answer = await show(question);
  return typeof answer === 'string' ? answer : undefined;
}

function show(content: Notice | Question | TextQuestion): Promise<boolean | string> {
  return new Promise((resolve) => {
    const message: Message = {
      ...content,
      id: ++lastId,
      answer(answer) {
        messages.setState((all) => all.filter((other) => other !== message), true);
        resolve(answer);
      },
    };
    messages.setState((all) => [...all, message], true);
  });
}
