// The browser process: where it is found, how it is started, and that nothing of it is left behind.
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { accessSync, constants, existsSync, mkdtempSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { createInterface } from 'node:readline';
import type { Readable, Writable } from 'node:stream';
import type { Switch } from './commandLine.ts';
import { DevTools } from './devtools.ts';
import { hasDisplay } from './display.ts';
import { LOOPBACK_DOMAIN } from './loopback.ts';

export interface Chromium {
  readonly devTools: DevTools;
  readonly ended: Promise<number>;
  /**
   * Prints the address for debuggers as Electron does: on the error output, where those who drive the application look
   * for it.
   */
  printDebuggingAddress(): void;
  /** Lets the browser close in order, and ends it when it doesn't. */
  close(): Promise<void>;
  end(): Promise<void>;
}

/** A browser that takes longer to close is ended. */
const CLOSING_LIMIT_MS = 5000;

/**
 * A shell waits for the browser and then removes its profile, also when this process has been killed: the browser
 * ends by itself as soon as our end of the pipe is gone.
 */
const RUN_AND_CLEAN_UP = `
profile=$1; shift
"$@"; code=$?
# Its helper processes may still be writing.
rm -rf "$profile" 2>/dev/null || { sleep 1; rm -rf "$profile"; }
exit $code`;

export function launchChromium(firstPage: string, switches: readonly Switch[]): Chromium {
  const program = findChromium();
  const profile = mkdtempSync(path.join(tmpdir(), 'kivoma-local-shell-'));
  const own: Switch[] = [
    ['user-data-dir', profile],
    ['remote-debugging-pipe', ''],
    ['host-resolver-rules', `MAP *.${LOOPBACK_DOMAIN} 127.0.0.1`],
    ['app', firstPage],
  ];
  const flags = [...own, ...switches].map(([name, value]) => (value ? `--${name}=${value}` : `--${name}`));
  const child = spawn('/bin/sh', ['-c', RUN_AND_CLEAN_UP, 'sh', profile, program, ...flags], {
    stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
    // A group of its own, so that all of it can be ended, and so that Ctrl+C reaches the application first.
    detached: true,
  });
  child.unref();

  const devTools = new DevTools(child.stdio[3] as Writable, child.stdio[4] as Readable);
  const ended = once(child, 'exit').then(([code]) => code ?? 1);
  const said = listenTo(child.stderr as Readable);
  let isClosing = false;
  void ended.then((code) => {
    if (code !== 0 && !isClosing)
      console.error(`The browser ended (${code}):\n${said.lines.slice(-5).join('\n')}`);
  });
  const close = async (limitMs: number) => {
    isClosing = true;
    devTools.disconnect();
    const limit = setTimeout(() => endGroupOf(child), limitMs);
    await ended;
    clearTimeout(limit);
    // The profile is still there only when the browser had to be ended.
    await rm(profile, { recursive: true, force: true, maxRetries: 5 });
  };
  return {
    devTools,
    ended,
    printDebuggingAddress: () => void said.address.then((line) => console.error(line)),
    close: () => close(CLOSING_LIMIT_MS),
    end: () => close(0),
  };
}

function endGroupOf({ pid }: ChildProcess): void {
  try {
    if (pid) process.kill(-pid, 'SIGKILL');
  } catch {
    // It has just ended by itself.
  }
}

function listenTo(output: Readable) {
  const lines: string[] = [];
  const address = Promise.withResolvers<string>();
  createInterface(output).on('line', (line) => {
    if (line.startsWith('DevTools listening on ')) address.resolve(line);
    else if (lines.push(line) > 100) lines.shift();
  });
  return { lines, address: address.promise };
}

export function installedChromium(): string | undefined {
  const chosen = process.env.KIVOMA_CHROMIUM;
  const names = ['chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome'];
  const folders = (process.env.PATH ?? '').split(path.delimiter).filter(Boolean);
  const candidates = [
    ...names.flatMap((name) => folders.map((folder) => path.join(folder, name))),
    '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
    '/Applications/Chromium.app/Contents/MacOS/Chromium',
  ];
  return (chosen ? [chosen] : candidates).find(isProgram);
}

function findChromium(): string {
  const found = installedChromium();
  if (found) return found;

  const chosen = process.env.KIVOMA_CHROMIUM;
  const what = chosen ? `KIVOMA_CHROMIUM names no program: ${chosen}.` : 'No Chromium was found.';
  console.error(
    `${what} Install it (on Debian: apt-get install chromium) or set KIVOMA_CHROMIUM to its path.`,
  );
  process.exit(1);
}

function isProgram(file: string): boolean {
  try {
    accessSync(file, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

/** What the browser needs to serve as an application's windows. The application's own switches come on top. */
export function usualSwitches(locale: string): Switch[] {
  const on = (...names: string[]): Switch[] => names.map((name) => [name, '']);
  return [
    ...on('no-first-run', 'no-default-browser-check', 'hide-crash-restore-bubble', 'use-mock-keychain'),
    ...on('disable-background-networking', 'disable-component-update', 'disable-sync', 'disable-quic'),
    ...on('disable-extensions', 'disable-default-apps', 'disable-breakpad', 'disable-back-forward-cache'),
    // Hidden and covered windows work on at full rate, as Electron's do with background throttling off.
    ...on('disable-background-timer-throttling', 'disable-renderer-backgrounding'),
    ...on('disable-backgrounding-occluded-windows', 'disable-ipc-flooding-protection'),
    // Without this, a bar over each window complains about other switches.
    ...on('test-type'),
    // Applications ask for this once they have drawn a window, which is too late for this browser.
    ['disable-gpu-process-crash-limit', ''],
    ['password-store', 'basic'],
    ['autoplay-policy', 'no-user-gesture-required'],
    ['accept-lang', locale],
    // One process less to wait for at the start, and one less between the pages and us.
    ['enable-features', 'NetworkServiceInProcess2'],
    // A spare page process would hide which one a window got.
    [
      'disable-features',
      'Translate,MediaRouter,OptimizationHints,HttpsUpgrades,CalculateNativeWinOcclusion,SpareRendererForSitePerProcess',
    ],
    ...(existsSync('/dev/dri/renderD128') || process.platform === 'darwin' ? [] : softwareGraphics),
    ...(hasDisplay ? offScreen : headless),
    ...(process.getuid?.() === 0 ? on('no-sandbox') : []),
  ];
}

/** Mesa draws three times as fast as the browser's own software renderer, and knows larger textures. */
const softwareGraphics: Switch[] = [
  ['use-gl', 'angle'],
  ['use-angle', 'gl-egl'],
  ['ignore-gpu-blocklist', ''],
];

const headless: Switch[] = [
  ['headless', 'new'],
  ['screen-info', '{1920x1200}'],
];

/** The first window opens before the application has said where, and whether it is to be seen. */
const offScreen: Switch[] = [['window-position', '-10000,-10000']];
