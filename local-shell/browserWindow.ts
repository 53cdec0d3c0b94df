import { EventEmitter } from 'node:events';
import type { BrowserWindowConstructorOptions, BrowserWindow as ElectronWindow, Rectangle } from 'electron';
import { app, type OpenWindow, openWindows } from './app.ts';
import type { Target } from './browser.ts';
import type { Protocol } from './devtools.ts';
import { hasDisplay } from './display.ts';
import { actOn, chooseByKey } from './menu.ts';
import type { PageReport } from './page/messages.ts';
import { preventable } from './preventable.ts';
import { screen } from './screen.ts';
import { LocalWebContents } from './webContents.ts';

type Supported = Pick<
  ElectronWindow,
  | 'id'
  | 'loadURL'
  | 'show'
  | 'hide'
  | 'focus'
  | 'moveTop'
  | 'restore'
  | 'minimize'
  | 'maximize'
  | 'isMinimized'
  | 'isMaximized'
  | 'isVisible'
  | 'isFocused'
  | 'flashFrame'
  | 'isDestroyed'
  | 'isFullScreen'
  | 'setFullScreen'
  | 'getBounds'
  | 'getNormalBounds'
  | 'setBounds'
  | 'setMinimumSize'
  | 'setTitle'
  | 'close'
  | 'destroy'
>;
type State = 'normal' | 'minimized' | 'maximized' | 'fullscreen';

const windows: BrowserWindow[] = [];
let focused: BrowserWindow | undefined;
let lastId = 0;

/**
 * What the application asks of a window is true at once; the browser follows. Without a display nobody else moves,
 * focuses or closes windows, so that is all there is to know.
 */
export class BrowserWindow extends EventEmitter implements Supported, OpenWindow {
  readonly id = ++lastId;
  readonly webContents: LocalWebContents;
  #bounds: Rectangle;
  #minimum: { width: number; height: number };
  #state: State = 'normal';
  #isVisible: boolean;
  #isDestroyed = false;
  #isReadyToShow = false;
  #settledAt = 0;
  #heeding: NodeJS.Timeout | undefined;
  /** A hidden page has no window in the browser. */
  readonly #isHiddenPage: boolean;

  static getAllWindows = () => [...windows];
  static getFocusedWindow = () => focused ?? null;
  static fromId = (id: number) => windows.find((window) => window.id === id) ?? null;
  static fromWebContents = (contents: LocalWebContents) =>
    windows.find(({ webContents }) => webContents === contents) ?? null;

  constructor(options: BrowserWindowConstructorOptions = {}) {
    super();
    const {
      show = true,
      focusable = true,
      minWidth = 0,
      minHeight = 0,
      backgroundColor = '#ffffff',
    } = options;
    this.#minimum = { width: minWidth, height: minHeight };
    this.#isVisible = show;
    this.#isHiddenPage = !show && !focusable;
    this.#bounds = this.#allowed(initialBounds(options));
    this.webContents = new LocalWebContents(
      { preload: options.webPreferences?.preload, isHidden: this.#isHiddenPage, backgroundColor },
      (report) => this.#onReport(report),
    );
    this.webContents.opened.then((target) => this.#attach(target)).catch(() => {});
    windows.push(this);
    openWindows.add(this);
    if (show) focusOn(this);
    app.emit('browser-window-created', preventable(), this);
  }

  loadURL = (address: string) => this.webContents.loadURL(address);
  isVisible = () => this.#isVisible && this.#state !== 'minimized';
  isMinimized = () => this.#state === 'minimized';
  isMaximized = () => this.#state === 'maximized';
  isFullScreen = () => this.#state === 'fullscreen';
  isFocused = () => focused === this;
  isDestroyed = () => this.#isDestroyed;
  flashFrame = () => {};
  getNormalBounds = () => ({ ...this.#bounds });

  getBounds(): Rectangle {
    const fillsScreen = this.#state === 'maximized' || this.#state === 'fullscreen';
    return { ...(fillsScreen ? screen.getDisplayMatching(this.#bounds).workArea : this.#bounds) };
  }

  setBounds(bounds: Partial<Rectangle>): void {
    this.#take(this.#allowed({ ...this.#bounds, ...bounds }));
    this.#applyBounds();
  }

  setMinimumSize(width: number, height: number): void {
    this.#minimum = { width, height };
    this.setBounds({});
  }

  show(): void {
    if (!this.#isVisible) {
      this.#isVisible = true;
      this.#applyBounds();
      this.emit('show');
    }
    this.focus();
  }

  hide(): void {
    if (!this.#isVisible) return;
    this.#isVisible = false;
    this.#applyBounds();
    if (focused === this) focusOn(undefined);
    this.emit('hide');
  }

  focus(): void {
    if (!this.isVisible()) return;
    void this.webContents.opened.then(({ session }) => session.send('Page.bringToFront')).catch(() => {});
    focusOn(this);
  }

  moveTop(): void {
    // The browser raises a window only together with giving it the focus.
  }

  minimize = () => this.#change('minimized', 'minimize');
  maximize = () => this.#change('maximized', 'maximize');

  restore(): void {
    this.#change('normal', 'restore');
    // The system puts a window back by itself, in its own time and where it thinks right.
    if (hasDisplay) setTimeout(() => this.#applyBounds(), SETTLING_MS / 2);
    this.focus();
  }

  setFullScreen(isFull: boolean): void {
    if (isFull) this.#change('fullscreen', 'enter-full-screen');
    else if (this.isFullScreen()) this.#change('normal', 'leave-full-screen');
  }

  /** The browser shows the page's own title. */
  setTitle(title: string): void {
    void this.webContents.executeJavaScript(`document.title = ${JSON.stringify(title)}`).catch(() => {});
  }

  close(): void {
    this.askToClose();
  }

  askToClose(): boolean {
    if (this.#isDestroyed) return true;
    const request = preventable();
    this.emit('close', request);
    if (request.defaultPrevented) return false;
    this.destroy();
    return true;
  }

  destroy(): void {
    this.webContents.close();
  }

  #attach({ id, session, closed }: Target): void {
    void closed.then(() => this.#closed());
    // The user closes the window: the page's script has made the browser ask first.
    session.on('Page.javascriptDialogOpening', ({ type }) => {
      if (type !== 'beforeunload') return;
      const request = preventable();
      this.emit('close', request);
      session.send('Page.handleJavaScriptDialog', { accept: !request.defaultPrevented }).catch(() => {});
    });
    // The browser asks only for pages that the user has touched.
    const touch = { expression: '0', userGesture: true };
    if (hasDisplay)
      session.on('Page.loadEventFired', () => void session.send('Runtime.evaluate', touch).catch(() => {}));
    if (this.#isHiddenPage) return;
    const found = session.send('Browser.getWindowForTarget', { targetId: id });
    this.#setInBrowser = (bounds) =>
      void found
        .then(({ windowId }) => session.send('Browser.setWindowBounds', { windowId, bounds }))
        .catch(() => {});
    this.#applyBounds();
  }

  #setInBrowser: (bounds: Protocol.Browser.Bounds) => void = () => {};

  /** Puts the browser's window where this one is. */
  #applyBounds(): void {
    this.#settledAt = Date.now() + SETTLING_MS;
    const { x, y, width, height } = this.getBounds();
    this.#setInBrowser({ windowState: 'normal' });
    const isOutOfSight = hasDisplay && !this.#isVisible;
    this.#setInBrowser({ left: x, top: y, width, height, ...(isOutOfSight && OUT_OF_SIGHT) });
    if (hasDisplay && this.#state !== 'normal') this.#setInBrowser({ windowState: this.#state });
  }

  #change(state: State, event: string): void {
    if (this.#state === state) return;
    this.#state = state;
    this.#applyBounds();
    if (state === 'minimized' && focused === this) focusOn(undefined);
    this.emit(event);
  }

  #allowed({ x, y, width, height }: Rectangle): Rectangle {
    return {
      x,
      y,
      width: Math.max(width, this.#minimum.width),
      height: Math.max(height, this.#minimum.height),
    };
  }

  #take(bounds: Rectangle): void {
    const { x, y, width, height } = this.#bounds;
    this.#bounds = bounds;
    if (x !== bounds.x || y !== bounds.y) this.emit('move');
    if (width !== bounds.width || height !== bounds.height) this.emit('resize');
  }

  #onReport([, name, details]: PageReport): void {
    if (name === 'first-frame' && !this.#isReadyToShow) {
      this.#isReadyToShow = true;
      this.emit('ready-to-show');
    }
    if (name === 'key') {
      const event = preventable();
      this.webContents.emit('before-input-event', event, details.press);
      if (!details.isHandled && !event.defaultPrevented) chooseByKey(details.press, this);
    }
    if (!hasDisplay) return;
    if (name === 'geometry') {
      screen.noticeChange(details.screen);
      this.#heed(details.window);
    }
    if (name === 'focus') focusOn(this);
    if (name === 'blur' && focused === this) focusOn(undefined);
  }

  /**
   * Takes the bounds that a page reports for its window. While the window is still being moved, the report waits until
   * it has settled.
   */
  #heed(reported: Rectangle): void {
    clearTimeout(this.#heeding);
    const wait = this.#settledAt - Date.now();
    if (wait <= 0) this.#follow(reported);
    else this.#heeding = setTimeout(() => this.#heed(reported), wait);
  }

  /** The user has moved or resized the window. */
  #follow(bounds: Rectangle): void {
    if (this.#state !== 'normal' || !this.#isVisible || this.#isDestroyed) return;
    const allowed = this.#allowed(bounds);
    this.#take(allowed);
    if (allowed.width !== bounds.width || allowed.height !== bounds.height) this.#applyBounds();
  }

  #closed(): void {
    this.#isDestroyed = true;
    windows.splice(windows.indexOf(this), 1);
    if (focused === this) focusOn(undefined);
    this.emit('closed');
    app.windowHasClosed(this);
  }
}

const SETTLING_MS = 500;
const OUT_OF_SIGHT = { left: -10000, top: -10000 };

/** In the middle of the screen, unless the application says where. */
function initialBounds({ x, y, width = 800, height = 600 }: BrowserWindowConstructorOptions): Rectangle {
  const { workArea } = screen.getPrimaryDisplay();
  return {
    x: x ?? workArea.x + Math.max(0, Math.round((workArea.width - width) / 2)),
    y: y ?? workArea.y + Math.max(0, Math.round((workArea.height - height) / 2)),
    width,
    height,
  };
}

function focusOn(window: BrowserWindow | undefined): void {
  if (focused === window) return;
  const before = focused;
  focused = window;
  before?.emit('blur');
  window?.emit('focus');
}

actOn(() => focused);
