import {
  type AnswerOf,
  contract,
  type MethodName,
  type NoticeName,
  type RequestName,
  type SentBy,
} from '../contract/index.ts';
import { type Page, pageById } from './pages.ts';

/** The untyped form of any operation; the contract's types hold at `handle` and `listen`. */
type Run = (sender: Page, ...sent: unknown[]) => unknown;
const operations = new Map<MethodName, Run>();

/** Looked up by name, so that an answer's literals are checked and not widened. */
type Answers = { [Name in RequestName]: AnswerOf<Name> };

/** Answers a request of the windows. An error that it throws fails the window's call with its message. */
export function handle<Name extends RequestName>(
  name: Name,
  answer: (sender: Page, ...sent: SentBy<Name>) => Answers[Name] | Promise<Answers[Name]>,
): void {
  register(name, answer as Run);
}

/** Listens to a notice of the windows. */
export function listen<Name extends NoticeName>(
  name: Name,
  react: (sender: Page, ...sent: SentBy<Name>) => void | Promise<void>,
): void {
  register(name, react as Run);
}

function register(name: MethodName, run: Run): void {
  if (operations.has(name)) throw new Error(`Two registrations answer "${name}"`);
  operations.set(name, run);
}

interface Message {
  readonly sender: { readonly id: number };
  readonly senderFrame: { readonly url: string; readonly parent: unknown } | null;
}

/** The main process's end of the channels, as the desktop shell offers it. */
export interface Channels {
  handle(channel: string, answer: (message: Message, ...sent: unknown[]) => unknown): void;
  on(channel: string, react: (message: Message, ...sent: unknown[]) => void): unknown;
}

/** Fails the start, so that a forgotten registration doesn't wait for the user who needs it. */
export function checkEveryOperationIsAnswered(): void {
  const forgotten = methodNames().find((name) => contract[name].kind !== 'event' && !operations.has(name));
  if (forgotten) throw new Error(`Nothing answers "${forgotten}"`);
}

/**
 * Opens the channel of every operation. Called once, after all capabilities have registered their operations
 * and before the first window opens. `isOwnAddress` tells whether a page's address is one of ours: a page
 * that was led elsewhere must reach nothing.
 */
export function openChannels(channels: Channels, isOwnAddress: (address: string) => boolean): void {
  const admit = (name: MethodName, { sender, senderFrame }: Message): Page => {
    const page = pageById(sender.id);
    if (!page || !senderFrame || senderFrame.parent || !isOwnAddress(senderFrame.url))
      throw new Error(`"${name}" was refused: it came from a page that is not ours`);
    return page;
  };

  for (const [name, run] of operations) {
    const { kind, channel } = contract[name];
    if (kind === 'request')
      channels.handle(channel, (message, ...sent) => run(admit(name, message), ...sent));
    else
      channels.on(
        channel,
        (message, ...sent) => void reactTo(name, () => run(admit(name, message), ...sent)),
      );
  }
}

/** Nothing goes back to a window for a notice, so its failures are logged here. */
async function reactTo(name: MethodName, react: () => unknown): Promise<void> {
  try {
    await react();
  } catch (error) {
    console.error(`[bridge] "${name}" failed:`, error);
  }
}

const methodNames = () => Object.keys(contract) as MethodName[];
