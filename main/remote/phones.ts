// The phones that are connected, and all sending to them. None of them can make the desktop's memory grow.
import { delay } from 'es-toolkit';
import type { WebSocket } from 'ws';
import type { DesktopMessage } from '../../common/remote/messages.ts';
import { stayAwake } from '../stayAwake.ts';
import type { Visitor } from './access/admission.ts';

const PING_INTERVAL_MS = 15_000;
/** A phone that is further behind is dropped. It connects again and asks for what it needs. */
const MAX_UNSENT_BYTES = 8 * 2 ** 20;
/** How long to wait until a phone confirms the end. A sleeping phone never does, and must not delay a quit. */
const END_LIMIT_MS = 500;
/** The status code by which a closed WebSocket tells that the server is stopping. */
const GOING_AWAY = 1001;

interface Frame {
  announcement: DesktopMessage;
  jpeg: Uint8Array;
}

export class Phone {
  readonly visitor: Visitor;
  /** The page's own name for the phone, whose address may change. Several phones can also share one address. */
  readonly id: string;
  /** The file that it edits. */
  selectedPath: string | null = null;
  readonly #socket: WebSocket;
  #isSendingFrame = false;
  #nextFrame: Frame | undefined;

  constructor(socket: WebSocket, visitor: Visitor, id: string) {
    this.#socket = socket;
    this.visitor = visitor;
    this.id = id;
    phones.add(this);
    awake ??= stayAwake();
    socket.once('close', () => this.#forget());
    socket.on('error', (error) => {
      console.warn(`[remote-web] dropped a connection: ${error.message}`);
      this.disconnect();
    });
    // The socket answers each ping, and the answers pile up when the phone doesn't read them.
    socket.on('ping', () => this.#isFarBehind() && this.disconnect());
    this.#dropWhenAsleep();
  }

  send(message: DesktopMessage): void {
    if (this.#socket.readyState !== this.#socket.OPEN) return;
    if (this.#isFarBehind()) this.disconnect();
    else this.#socket.send(JSON.stringify(message));
  }

  /** Waits until the last frame has left. Of those that come meanwhile, the newest is sent. */
  sendFrame(frame: Frame): void {
    this.#nextFrame = this.#isSendingFrame ? frame : undefined;
    if (this.#isSendingFrame) return;
    this.#isSendingFrame = true;
    this.send(frame.announcement);
    this.#socket.send(frame.jpeg, () => {
      this.#isSendingFrame = false;
      if (this.#nextFrame) this.sendFrame(this.#nextFrame);
    });
  }

  /** Ends the connection. Messages that the phone sends before it hears of the end still arrive. */
  async endInOrder(): Promise<void> {
    const closed = new Promise((resolve) => this.#socket.once('close', resolve));
    this.#socket.close(GOING_AWAY);
    await Promise.race([closed, delay(END_LIMIT_MS)]);
    this.disconnect();
  }

  disconnect(): void {
    this.#forget();
    this.#socket.terminate();
  }

  #forget(): void {
    phones.delete(this);
    if (phones.size > 0) return;
    awake?.[Symbol.dispose]();
    awake = undefined;
  }

  #isFarBehind(): boolean {
    return this.#socket.bufferedAmount > MAX_UNSENT_BYTES;
  }

  #dropWhenAsleep(): void {
    let hasAnswered = true;
    const timer = setInterval(() => {
      if (!hasAnswered) return this.disconnect();
      hasAnswered = false;
      this.#socket.ping();
    }, PING_INTERVAL_MS);
    this.#socket.on('pong', () => {
      hasAnswered = true;
    });
    this.#socket.once('close', () => clearInterval(timer));
  }
}

const phones = new Set<Phone>();
/** There while a phone is connected, which could not wake the computer. */
let awake: Disposable | undefined;

export const connectedPhones = (): Phone[] => [...phones];

export function broadcastRemoteJson(message: DesktopMessage, except?: Phone): void {
  for (const phone of phones) if (phone !== except) phone.send(message);
}
