import { spawn } from 'node:child_process';
import { EventEmitter } from 'node:events';
import { homedir, tmpdir } from 'node:os';
import path from 'node:path';
import type { AboutPanelOptionsOptions, App } from 'electron';
import { application } from './application.ts';
import { closeBrowser, onBrowserLost } from './browser.ts';
import { commandLine } from './commandLine.ts';
import { dialog } from './dialog.ts';
import { preventable } from './preventable.ts';
import { handedOver, holdFolder } from './singleInstance.ts';

type Supported = Pick<
  App,
  | 'whenReady'
  | 'isReady'
  | 'quit'
  | 'exit'
  | 'relaunch'
  | 'requestSingleInstanceLock'
  | 'getPath'
  | 'setPath'
  | 'getAppPath'
  | 'getName'
  | 'setName'
  | 'getVersion'
  | 'getLocale'
  | 'isPackaged'
  | 'setAsDefaultProtocolClient'
  | 'isDefaultProtocolClient'
  | 'setAppUserModelId'
  | 'setAboutPanelOptions'
  | 'showAboutPanel'
>;

/** What the application as a whole needs of a window. */
export interface OpenWindow {
  once(event: 'closed', react: () => void): unknown;
  /** Answers false when the application keeps the window open. */
  askToClose(): boolean;
}

/** In the order in which they were created. */
export const openWindows = new Set<OpenWindow>();

const program = path.join(import.meta.dirname, 'electron');

class LocalApp extends EventEmitter implements Supported {
  readonly commandLine = commandLine;
  readonly isPackaged = application.resources !== undefined;
  readonly #ready = Promise.withResolvers<void>();
  readonly #paths = new Map<string, string>();
  readonly #protocols = new Set<string>();
  #isReady = false;
  #isQuitting = false;
  #name = application.name;
  #about: AboutPanelOptionsOptions = {};

  whenReady = () => this.#ready.promise;
  isReady = () => this.#isReady;
  getAppPath = () => application.folder;
  getName = () => this.#name;
  getVersion = () => application.version;
  getLocale = () => application.locale;

  setName(name: string): void {
    this.#name = name;
  }

  /** Called once the application has loaded. An application that has quit by then never becomes ready. */
  becomeReady(): void {
    if (this.#isQuitting) return;
    this.#isReady = true;
    this.emit('ready', preventable(), {});
    this.#ready.resolve();
  }

  getPath(name: string): string {
    return this.#paths.get(name) ?? defaultPath(name, this.#name);
  }

  setPath(name: string, folder: string): void {
    this.#paths.set(name, folder);
  }

  requestSingleInstanceLock(): boolean {
    return holdFolder(this.getPath('userData'), ({ argv, workingDirectory }) =>
      this.emit('second-instance', preventable(), argv, workingDirectory, null),
    );
  }

  /** Returns at once; the windows, the browser and the process end after that, in this order. */
  quit(): void {
    if (this.#isQuitting) return;
    const request = preventable();
    this.emit('before-quit', request);
    if (request.defaultPrevented) return;
    this.#isQuitting = true;
    setImmediate(() => void this.#quitInOrder());
  }

  async #quitInOrder(): Promise<void> {
    const windows = [...openWindows];
    const closed = windows.map((window) => new Promise<void>((resolve) => window.once('closed', resolve)));
    const request = preventable();
    if (windows.every((window) => window.askToClose())) {
      await Promise.all(closed);
      this.emit('will-quit', request);
      if (!request.defaultPrevented) return this.#end(0);
    }
    this.#isQuitting = false;
  }

  exit(code = 0): void {
    this.#isQuitting = true;
    void this.#end(code);
  }

  async #end(code: number): Promise<void> {
    await Promise.all([closeBrowser(), handedOver]);
    this.emit('quit', preventable(), code);
    process.exit(code);
  }

  relaunch({ args = process.argv.slice(1) }: { args?: string[] } = {}): void {
    process.once('exit', () => spawn(program, args, { detached: true, stdio: 'ignore' }).unref());
  }

  windowHasClosed(window: OpenWindow): void {
    openWindows.delete(window);
    if (openWindows.size > 0 || this.#isQuitting) return;
    // An application that doesn't say otherwise ends with its last window.
    if (!this.emit('window-all-closed')) this.quit();
  }

  /** Noted for the application only: the system's own settings are left alone. */
  setAsDefaultProtocolClient(scheme: string): boolean {
    this.#protocols.add(scheme);
    return true;
  }

  isDefaultProtocolClient = (scheme: string) => this.#protocols.has(scheme);

  setAppUserModelId(): void {
    // Means something on Windows only.
  }

  setAboutPanelOptions(options: AboutPanelOptionsOptions): void {
    this.#about = options;
  }

  showAboutPanel(): void {
    const {
      applicationName = this.#name,
      applicationVersion = application.version,
      copyright,
      credits,
    } = this.#about;
    const detail = [applicationVersion, copyright, credits].filter(Boolean).join('\n');
    dialog.showMessageBox({ message: applicationName, detail }).catch((error) => console.error(error));
  }
}

function defaultPath(name: string, applicationName: string): string {
  const home = homedir();
  const isMac = process.platform === 'darwin';
  const appData = isMac
    ? path.join(home, 'Library/Application Support')
    : process.env.XDG_CONFIG_HOME || path.join(home, '.config');
  switch (name) {
    case 'home':
      return home;
    case 'temp':
      return tmpdir();
    case 'exe':
      return program;
    case 'appData':
      return appData;
    case 'userData':
      return path.join(appData, applicationName);
    case 'videos':
      return path.join(home, isMac ? 'Movies' : 'Videos');
    case 'desktop':
    case 'documents':
    case 'downloads':
    case 'music':
    case 'pictures':
      return path.join(home, `${name[0]?.toUpperCase()}${name.slice(1)}`);
    default:
      throw new Error(`Failed to get '${name}' path`);
  }
}

export const app = new LocalApp().setMaxListeners(0);

onBrowserLost((exitCode) =>
  app.emit('child-process-gone', preventable(), {
    type: 'GPU',
    reason: 'crashed',
    exitCode,
    name: 'Chromium',
  }),
);

// The first signal asks, the next one does not.
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) {
  process.once(signal, () => {
    app.quit();
    process.once(signal, () => app.exit(1));
  });
}
