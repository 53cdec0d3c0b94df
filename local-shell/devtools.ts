import { EventEmitter } from 'node:events';
import type { Readable, Writable } from 'node:stream';
import type { Protocol } from '../node_modules/playwright-core/types/protocol.d.ts';

export type { Protocol };

type Commands = Protocol.CommandParameters;
type Answers = Protocol.CommandReturnValues;
type Events = Protocol.Events;

/** One end of the browser's own protocol: the browser as a whole, or one of its pages. */
export interface Session {
  send<Name extends keyof Commands>(command: Name, parameters?: Commands[Name]): Promise<Answers[Name]>;
  on<Name extends keyof Events>(event: Name, react: (details: Events[Name]) => void): void;
}

interface Message {
  readonly id?: number;
  readonly sessionId?: string;
  readonly method: string;
  readonly params: unknown;
  readonly result: unknown;
  readonly error?: { readonly message: string };
}

/** Speaks with the browser over its debugging pipe: JSON messages, each ended by a zero byte. */
export class DevTools implements Session {
  readonly #output: Writable;
  readonly #listeners = new EventEmitter().setMaxListeners(0);
  readonly #waiting = new Map<number, (message: Message) => void>();
  #lastId = 0;
  #unfinished: Buffer[] = [];

  constructor(output: Writable, input: Readable) {
    this.#output = output;
    // The browser's end is noticed by its process.
    output.on('error', () => {});
    input.on('error', () => {});
    input.on('data', (bytes: Buffer) => this.#read(bytes));
    input.on('close', () => this.#end());
  }

  send<Name extends keyof Commands>(command: Name, parameters?: Commands[Name]): Promise<Answers[Name]> {
    return this.#send(command, parameters);
  }

  on<Name extends keyof Events>(event: Name, react: (details: Events[Name]) => void): void {
    this.#listeners.on(event, react);
  }

  /** One page's end of the protocol. Its events come to nobody else. */
  session(sessionId: string): Session {
    return {
      send: (command, parameters) => this.#send(command, parameters, sessionId),
      on: (event, react) => void this.#listeners.on(`${sessionId} ${event}`, react),
    };
  }

  /** Without this end of the pipe the browser closes by itself. */
  disconnect(): void {
    this.#output.end();
  }

  #send<Answer>(method: string, params?: object, sessionId?: string): Promise<Answer> {
    const id = ++this.#lastId;
    return new Promise((resolve, reject) => {
      if (!this.#output.writable) return reject(new Error(`${method}: the browser has gone`));
      this.#waiting.set(id, ({ error, result }) => {
        if (error) reject(new Error(`${method}: ${error.message}`));
        // The protocol's types are generated from the same description as the browser's own code.
        else resolve(result as Answer);
      });
      this.#output.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    });
  }

  #read(bytes: Buffer): void {
    let from = 0;
    for (let end = bytes.indexOf(0); end >= 0; end = bytes.indexOf(0, from)) {
      this.#unfinished.push(bytes.subarray(from, end));
      const text = Buffer.concat(this.#unfinished).toString();
      this.#unfinished = [];
      from = end + 1;
      this.#receive(JSON.parse(text));
    }
    if (from < bytes.length) this.#unfinished.push(bytes.subarray(from));
  }

  #receive(message: Message): void {
    const { id, sessionId, method, params } = message;
    if (id === undefined) {
      this.#listeners.emit(sessionId ? `${sessionId} ${method}` : method, params);
      return;
    }
    this.#waiting.get(id)?.(message);
    this.#waiting.delete(id);
  }

  #end(): void {
    const error = { message: 'the browser has gone' };
    for (const settle of this.#waiting.values()) settle({ method: '', params: {}, result: undefined, error });
    this.#waiting.clear();
  }
}
