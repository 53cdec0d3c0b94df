import type { Codec } from '../codec.ts';
import type { FromPage, KeyPress, PageReportDetails, ToPage } from './messages.ts';
import type { PageApi } from './pageApi.ts';
import type { PageClickEvent, PageKeyEvent, PageLink, PageWindow } from './pageGlobals.ts';

export interface PageSettings {
  /** The page's end of the bridge. */
  readonly bridge: string;
  readonly emptyPage: string;
  readonly mediaBase: string;
  /** A window that the user can close asks the main process first. */
  readonly canBeClosedByUser: boolean;
}

type Listener = (message: unknown, ...values: unknown[]) => void;
type Require = (name: string) => unknown;
type Preload = (require: Require, module: { exports: object }, exports: object) => void;

/**
 * Runs in every page before its own scripts: connects it with the main process and runs the preload. It travels as
 * text, so it must need nothing from outside.
 */
export function pageScript(
  settings: PageSettings,
  { createWriter, createReader }: Codec,
  preload: Preload,
): void {
  const page = globalThis as unknown as PageWindow;
  if (page.top !== page || page.location.href.startsWith(settings.emptyPage)) return;

  const socket = new WebSocket(`${settings.bridge}?${encodeURIComponent(page.location.href)}`);
  socket.binaryType = 'arraybuffer';
  let unsent: Uint8Array<ArrayBuffer>[] = [];
  socket.onopen = () => {
    for (const piece of unsent) socket.send(piece);
    unsent = [];
  };
  const send: (message: FromPage) => void = createWriter((piece) => {
    if (socket.readyState === WebSocket.OPEN) socket.send(piece);
    else unsent.push(piece);
  });
  const notify = <Name extends keyof PageReportDetails>(name: Name, details: PageReportDetails[Name]) =>
    send(['report', name, details] as FromPage);

  let lastId = 0;
  const waiting = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
  const ask = (channel: string, sent: unknown[]) =>
    new Promise<unknown>((resolve, reject) => {
      const id = ++lastId;
      send(['request', id, channel, sent]);
      waiting.set(id, { resolve, reject });
    });

  const listeners = new Map<string, Listener[]>();
  const receive = (message: ToPage) => {
    if (message[0] === 'push') {
      const [, channel, values] = message;
      for (const listener of listeners.get(channel) ?? []) listener({ sender: ipcRenderer }, ...values);
      return;
    }
    const [kind, id, value] = message;
    const asked = waiting.get(id);
    waiting.delete(id);
    if (kind === 'answer') asked?.resolve(value);
    else asked?.reject(new Error(value));
  };
  const read = createReader((message) => receive(message as ToPage));
  socket.onmessage = ({ data }) => read(new Uint8Array(data));

  const off = (channel: string, listener: Listener) => {
    const left = [...(listeners.get(channel) ?? [])];
    const at = left.lastIndexOf(listener);
    if (at >= 0) left.splice(at, 1);
    listeners.set(channel, left);
    return ipcRenderer;
  };
  const ipcRenderer = {
    invoke: (channel: string, ...sent: unknown[]) => ask(channel, sent),
    send: (channel: string, ...sent: unknown[]) => send(['notice', channel, sent]),
    on(channel: string, listener: Listener) {
      listeners.set(channel, [...(listeners.get(channel) ?? []), listener]);
      return ipcRenderer;
    },
    off,
    removeListener: off,
  };

  const frozen = (value: unknown): unknown => {
    if (typeof value !== 'object' || value === null || ArrayBuffer.isView(value)) return value;
    for (const inner of Object.values(value)) frozen(inner);
    return Object.freeze(value);
  };
  const contextBridge = {
    exposeInMainWorld: (name: string, value: unknown) =>
      void Object.defineProperty(page, name, { value: frozen(value), enumerable: true }),
  };

  const localShell: PageApi = { mediaBase: settings.mediaBase };
  contextBridge.exposeInMainWorld('__localShell', localShell);

  // Answers of our schemes reach the page in pieces as small as in Electron, since each piece costs the page something.
  const PIECE = 2 ** 19;
  const inPieces = (body: ReadableStream<Uint8Array<ArrayBuffer>>) => {
    const reader = body.getReader();
    let rest = new Uint8Array();
    const pull = async (content: ReadableByteStreamController) => {
      if (rest.length === 0) {
        const { value, done } = await reader.read();
        if (done) {
          content.close();
          return content.byobRequest?.respond(0);
        }
        rest = value;
      }
      content.enqueue(rest.slice(0, PIECE));
      rest = rest.subarray(PIECE);
    };
    return new ReadableStream({ type: 'bytes', pull, cancel: (reason) => reader.cancel(reason) });
  };
  const fetchInBrowser = page.fetch;
  page.fetch = async (address, options) => {
    const response = await fetchInBrowser.call(page, address, options);
    const { body, status, url } = response;
    const isWhole = status === 200 && url.startsWith(settings.mediaBase);
    return body && isWhole ? new Response(inPieces(body), response) : response;
  };

  // The window.
  const notifyGeometry = () => {
    const { screenX: x, screenY: y, outerWidth: width, outerHeight: height, screen, devicePixelRatio } = page;
    notify('geometry', {
      window: { x, y, width, height },
      screen: { width: screen.width, height: screen.height, scaleFactor: devicePixelRatio },
    });
    position = currentPosition();
  };
  const currentPosition = () => `${page.screenX} ${page.screenY} ${page.screen.width} ${page.screen.height}`;
  let position = '';
  const isOfWindow = ({ target }: Event) => Object.is(target, page);
  page.addEventListener('focus', (event) => isOfWindow(event) && notify('focus', null));
  page.addEventListener('blur', (event) => isOfWindow(event) && notify('blur', null));
  page.addEventListener('resize', notifyGeometry);
  // A page gets no event when its window is moved.
  setInterval(() => position !== currentPosition() && notifyGeometry(), 200);
  if (settings.canBeClosedByUser) page.addEventListener('beforeunload', (event) => event.preventDefault());

  page.addEventListener('DOMContentLoaded', () => {
    let isNotified = false;
    const notifyFirstFrame = () => {
      if (!isNotified) notify('first-frame', null);
      isNotified = true;
    };
    page.requestAnimationFrame(() => page.requestAnimationFrame(notifyFirstFrame));
    // A window that is not shown yet draws no frames.
    setTimeout(notifyFirstFrame, 100);
  });

  // Keys. The page's own listeners come first: the main process learns whether they handled the key.
  const describe = (type: KeyPress['type'], event: PageKeyEvent): KeyPress => ({
    type,
    key: event.key,
    code: event.code,
    isAutoRepeat: event.repeat,
    shift: event.shiftKey,
    control: event.ctrlKey,
    alt: event.altKey,
    meta: event.metaKey,
  });
  /** The browser has keys of its own for things that an application's window doesn't do. */
  const isForTheBrowser = ({ key, ctrlKey, metaKey, altKey }: PageKeyEvent) => {
    if (/^F\d+$/.test(key)) return true;
    if (altKey && /^(ArrowLeft|ArrowRight|Home|f|e|d)$/i.test(key)) return true;
    return (ctrlKey || metaKey) && /^([b-wy\d+=-]|F\d+|Tab)$/i.test(key) && !/^[cvxz]$/i.test(key);
  };
  page.addEventListener(
    'keydown',
    (event) => {
      let isHandled: boolean | undefined;
      const last = () => {
        isHandled = event.defaultPrevented;
        if (isForTheBrowser(event)) event.preventDefault();
      };
      page.addEventListener('keydown', last, { once: true });
      setTimeout(() => {
        page.removeEventListener('keydown', last);
        notify('key', { press: describe('keyDown', event), isHandled: isHandled ?? event.defaultPrevented });
      });
    },
    true,
  );
  page.addEventListener(
    'keyup',
    (event) => notify('key', { press: describe('keyUp', event), isHandled: true }),
    true,
  );

  // Ways out of the page: the main process decides about all of them.
  page.navigation.addEventListener('navigate', (event) => {
    const { destination, downloadRequest } = event;
    if (destination.sameDocument || downloadRequest !== null || !event.cancelable) return;
    event.preventDefault();
    notify('leave', { url: destination.url });
  });
  const openWindow = page.open;
  page.open = (url = '', target, features) => {
    const address = new URL(url, page.location.href).href;
    if (address === settings.emptyPage) return openWindow.call(page, address, target, features);
    notify('open', { url: address });
    return null;
  };
  const openLink = (event: PageClickEvent) => {
    const isLink = (node: EventTarget | undefined): node is PageLink =>
      node !== undefined && 'href' in node && 'target' in node;
    const link = event.composedPath().find(isLink);
    const wantsWindow =
      event.button === 1 ||
      event.ctrlKey ||
      event.metaKey ||
      event.shiftKey ||
      /^(?!_self|$)/.test(link?.target ?? '');
    if (!link || !wantsWindow || event.defaultPrevented) return;
    event.preventDefault();
    notify('open', { url: link.href });
  };
  page.addEventListener('click', openLink);
  page.addEventListener('auxclick', openLink);

  const module = { exports: {} };
  const electron = { contextBridge, ipcRenderer };
  const require = (name: string) => {
    if (name === 'electron') return electron;
    throw new Error(`module not found: ${name}`);
  };
  preload(require, module, module.exports);
}
