// Where the main process begins: what must be settled before the desktop shell is ready, then the start.
//
// The runtime's own heap limit stands. A higher one would have to be given before the runtime starts: set from
// here, through `v8.setFlagsFromString` or the "js-flags" switch, it changes nothing for this process. And with
// 15 GB of memory or more the runtime already allows itself 4 GB, the most that Electron can address.
import { accessSync, constants, mkdirSync } from 'node:fs';
import path from 'node:path';
import { app, powerMonitor, protocol } from 'electron';
import { GRAPHICS_SWITCHES } from '../common/shell/graphicsSwitches.ts';
import { configureMainI18n } from './i18n/index.ts';
import { MEDIA_SCHEME, PAGE_SCHEME, USER_DATA_FOLDER_NAME } from './shell/identity.ts';
import { listenForSignInAddresses } from './shell/lightroomHost.ts';
import { quitInOrder, quitWithSystem } from './shell/quit.ts';
import { prepareSessionFolder } from './shell/sessionFolder.ts';
import { start } from './shell/start.ts';
import type { RequiredStep } from './shell/steps.ts';
import { readPreflightUiLanguagePreference } from './store/index.ts';
import { setUserDataFolder, userDataFolder } from './userDataFolder.ts';

/** Nothing is awaited here: all of it must be done in the turn in which this file loads. */
const beforeReady: RequiredStep[] = [
  ['go on when the console has gone away', ignoreOutputErrors],
  ['let pages play HEVC video', switchOnVideoFeatures],
  ['let pages draw on every computer', keepWebGL],
  ['let fields show dates in the language of their window', switchOnDateLanguages],
  ['declare our schemes', declareSchemes],
  ['choose the user-data folder', chooseUserDataFolder],
  ['find the language before the library is open', findLanguage],
  ['pass on sign-in addresses that the system opens', listenForSignInAddresses],
];
for (const [, run] of beforeReady) run();

// In a folder that can't be written nobody gets the lock: the start goes on then, and shows the user an error.
if (!ensureWritable(userDataFolder()) || app.requestSingleInstanceLock()) {
  app.on('before-quit', quitInOrder);
  // When Windows shuts down or the user logs off, only the windows hear of it.
  app.on('browser-window-created', (_event, window) => window.on('query-session-end', quitWithSystem));
  if (process.platform === 'linux') holdUpShutdown();
  // Without a listener the shell would quit by itself, on macOS too. Our windows say when the last one is gone.
  app.on('window-all-closed', () => {});
  void app.whenReady().then(start);
} else app.quit();

function ignoreOutputErrors(): void {
  for (const output of [process.stdout, process.stderr]) output.on('error', () => {});
}

function switchOnVideoFeatures(): void {
  const features = [
    'PlatformHEVCDecoderSupport',
    'PlatformHEVCEncoderSupport',
    'AcceleratedVideoDecodeLinuxGL',
  ];
  app.commandLine.appendSwitch('enable-features', features.join(','));
  app.commandLine.appendSwitch('enable-experimental-web-platform-features');
}

/** Fields for dates and times always follow the system's language otherwise. */
function switchOnDateLanguages(): void {
  app.commandLine.appendSwitch('enable-blink-features', 'LangAttributeAwareFormControlUI');
}

function keepWebGL(): void {
  for (const name of GRAPHICS_SWITCHES) app.commandLine.appendSwitch(name);
}

function declareSchemes(): void {
  const privileges = { standard: true, secure: true, supportFetchAPI: true };
  protocol.registerSchemesAsPrivileged([
    // The compiled scripts of our pages are kept for the next start.
    { scheme: PAGE_SCHEME, privileges: { ...privileges, codeCache: true } },
    // The editor reads the pixels of these pictures, and its page has the other scheme.
    { scheme: MEDIA_SCHEME, privileges: { ...privileges, stream: true, corsEnabled: true } },
  ]);
}

function findLanguage(): void {
  configureMainI18n(readPreflightUiLanguagePreference, () => app.getLocale());
}

function chooseUserDataFolder(): void {
  const asked = app.commandLine.getSwitchValue('user-data-dir').trim();
  const folder = path.resolve(asked || path.join(app.getPath('appData'), USER_DATA_FOLDER_NAME));
  app.setPath('userData', folder);
  app.setPath('sessionData', prepareSessionFolder(folder));
  setUserDataFolder(folder);
}

/**
 * Linux ends all processes at once, before the pages could save, unless it has been asked to wait. The shell asks for
 * that only when a listener is added after the shell is ready, and is not the first one. So an empty listener comes
 * first.
 */
function holdUpShutdown(): void {
  const systemEvents: NodeJS.EventEmitter = powerMonitor;
  systemEvents.on('resume', () => {});
  void app.whenReady().then(() => systemEvents.on('shutdown', quitWithSystem));
}

function ensureWritable(folder: string): boolean {
  try {
    mkdirSync(folder, { recursive: true });
    accessSync(folder, constants.W_OK);
    return true;
  } catch {
    return false;
  }
}
