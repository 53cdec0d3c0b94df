import { EventEmitter } from 'node:events';

/** What the main process learns about a message besides its values. */
export interface Message {
  readonly sender: unknown;
  readonly senderFrame: { readonly url: string; readonly parent: null };
}
type Answer = (message: Message, ...sent: unknown[]) => unknown;

const answers = new Map<string, Answer>();

class IpcMain extends EventEmitter {
  handle(channel: string, answer: Answer): void {
    if (answers.has(channel)) throw new Error(`Attempted to register a second handler for '${channel}'`);
    answers.set(channel, answer);
  }

  removeHandler(channel: string): void {
    answers.delete(channel);
  }
}

export const ipcMain = new IpcMain().setMaxListeners(0);

/** Runs the handler of a request that a page sent. Its failure reaches the page in these words. */
export async function answerRequest(channel: string, message: Message, sent: unknown[]): Promise<unknown> {
  try {
    const answer = answers.get(channel);
    if (!answer) throw new Error(`No handler registered for '${channel}'`);
    return await answer(message, ...sent);
  } catch (error) {
    console.error(`Error occurred in handler for '${channel}':`, error);
    throw new Error(`Error invoking remote method '${channel}': ${error}`);
  }
}
