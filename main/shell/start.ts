// The start, once the desktop shell is ready. Each step relies on those before it.

import { rm } from 'node:fs';
import { homedir } from 'node:os';
import path from 'node:path';
import { app, ipcMain, nativeTheme, powerMonitor, powerSaveBlocker, protocol } from 'electron';
import {
  broadcastAll,
  checkEveryOperationIsAnswered,
  handle,
  listen,
  mainPage,
  openChannels,
} from '../../bridge/main/index.ts';
import { startAIHelperIfAvailable } from '../ai/index.ts';
import { startLoupedeckBridge } from '../controller/index.ts';
import { ensureNikonProfiles, warmRawDevCpuProbe } from '../decoders/index.ts';
import { removeUnfinishedFiles } from '../files/index.ts';
import { acceptLibraryDisk } from '../folders/index.ts';
import { setMacSystem } from '../helperBridge/index.ts';
import { configureMainI18n } from '../i18n/index.ts';
import { turnICloudSyncOff } from '../icloud/index.ts';
import { readLibraryAhead } from '../library/index.ts';
import { keepErrors, recordProcessMonitorEvent, startProcessUsageWatch } from '../monitor/index.ts';
import { removeUnfinished } from '../pictures/index.ts';
import { setProgramSystem, withProgramsOf } from '../programs/index.ts';
import { setSleepBlocker } from '../stayAwake.ts';
import {
  openLibrary,
  readUiStateSettings,
  setSetting,
  startInspections,
  startPeriodicShrink,
} from '../store/index.ts';
import { userDataFolder } from '../userDataFolder.ts';
import { foldersAsVolumes, setVolumeSystem } from '../volumes/index.ts';
import { registerApplicationOperations } from './applications/index.ts';
import { APP_ID, APP_NAME, PAGE_SCHEME } from './identity.ts';
import { tellOfCopyTakenUp, tellOfDamage } from './libraryNotices.ts';
import { registerOAuthProtocol } from './lightroomHost.ts';
import { createWindow } from './mainWindow.ts';
import { bringMainWindowForward, rebuildApplicationMenu, registerMenuOperations } from './menu/index.ts';
import { confirmInitial300Migration, rememberMigration } from './migrationQuestion.ts';
import { operations } from './operations.ts';
import { pages } from './ownWindow.ts';
import { answerPageRequest } from './pageScheme.ts';
import { startAgainAfterQuit } from './quit.ts';
import { restrictPages } from './restrictPages.ts';
import { closeCompanionOf, pageHasSaved, pageReportsClosing } from './saveBeforeClosing.ts';
import { showStartupError } from './showStartupError.ts';
import { type OptionalStep, runSteps, type Step } from './steps.ts';
import { notifyAppUpdateIfNeeded } from './updates/index.ts';

const steps: Step[] = [
  ['keep a log of warnings and errors', keepErrors],
  ['name the application', nameApplication],
  ['show our icon in the dock, when run from the source tree', showDockIcon, 'optional'],
  ['take folders for volumes, where a developer wants that', useFakeVolumes],
  ['take helper programs from a folder, where a developer wants that', useStandInPrograms],
  ['offer the services of macOS', useMacSystem],
  ['let long work keep the computer awake', () => setSleepBlocker(blockSleep)],
  ['probe the processor for the raw developer', () => warmRawDevCpuProbe(), 'background'],
  ['record the life of the processes', recordProcesses],
  ['remove what earlier versions left', removeLegacyFolders, 'background'],
  ['remove thumbnails that the last run left unfinished', removeUnfinished, 'optional'],
  // Awaited without a limit of ours, since it may ask for an administrator's password. It never fails.
  ['install the Nikon colour profiles', () => ensureNikonProfiles()],

  ['ask whether to migrate the library', confirmInitial300Migration],
  ['open the library', () => openLibrary()],
  ['take language and appearance from the library', applyLanguageAndAppearance],
  ['remove files that the last run left half written', removeUnfinishedFiles, 'background'],
  ['give back database memory now and then', () => startPeriodicShrink()],
  ['store what this start settled', storeStartupSettings],
  ['read the library ahead for the window', readLibraryAhead],

  ['build the menu', rebuildApplicationMenu],
  ['answer the menu', registerMenuOperations],
  ['open files and applications', registerApplicationOperations],
  ['let pages save before they close', () => listen('previewBeforeCloseDone', pageHasSaved)],
  ['let them close together', () => handle('previewCloseCompanion', closeCompanionOf)],
  ['let them report how far they are', () => listen('previewBeforeCloseIs', pageReportsClosing)],
  ['have edits saved before the computer sleeps', saveBeforeSleep],
  ...operations,
  ['look for damage in the library now and then', () => startInspections(tellOfDamage)],
  ['start the controller bridge', startLoupedeckBridge, 'background'],
  ['check that every operation is answered', checkEveryOperationIsAnswered],
  ['open the channels to the windows', () => openChannels(ipcMain, pages.has)],

  ['start the AI helper', startAIHelperIfAvailable, 'background'],
  ['accept the disk that the library was moved to', acceptLibraryDisk, 'background'],
  ['serve our pages', servePages],
  ['let them use only what they need', restrictPages],
  ['open the main window', createWindow],
  ['show the main window when the application is opened again', showWhenOpenedAgain],
  ['leave to later what the first window need not wait for', runLateSteps, 'background'],
];

/**
 * Steps that follow once the first window has had time to open. Some of them start programs of the system, which blocks
 * the main process for a moment.
 */
const lateSteps: OptionalStep[] = [
  ['say that a copy has become the library', tellOfCopyTakenUp, 'background'],
  ['announce an update', notifyAppUpdateIfNeeded, 'background'],
  ['watch what the main process takes', watchMainProcess, 'background'],
  ['become the handler of sign-in addresses', registerOAuthProtocol, 'background'],
];

/** A required step that fails ends the application, which would otherwise run on without a window. */
export async function start(): Promise<void> {
  const result = await runSteps('start', steps);
  if (result.ended === 'quit') app.quit();
  if (result.ended !== 'failed') return;
  const { step, error } = result;
  recordProcessMonitorEvent('main-process', 'start-failed', { pid: process.pid, step, error });
  showStartupError(step, error);
  // While Electron reports that it is ready, `exit` would end the process at once, and skip what is still to be done at
  // its end.
  setImmediate(() => app.exit(1));
}

function nameApplication(): void {
  app.setAppUserModelId(APP_ID);
  app.setName(APP_NAME);
}

/** An installed application has its icon from its bundle. Only macOS has a dock. */
function showDockIcon(): void {
  if (!app.isPackaged) app.dock?.setIcon(path.join(app.getAppPath(), 'build', 'icon.png'));
}

/** Folders stand in for volumes, so that cards can be swapped and ejected on any machine. */
function useFakeVolumes(): void {
  const { KIVOMA_VOLUMES } = process.env;
  if (KIVOMA_VOLUMES && !app.isPackaged) setVolumeSystem(foldersAsVolumes(KIVOMA_VOLUMES));
}

function useStandInPrograms(): void {
  const { KIVOMA_PROGRAMS } = process.env;
  if (KIVOMA_PROGRAMS && !app.isPackaged) setProgramSystem(withProgramsOf(KIVOMA_PROGRAMS));
}

/**
 * A developer can have the services of macOS on any system. iCloud Drive then lies in the user-data folder, apart from
 * the real one.
 */
function useMacSystem(): void {
  const { KIVOMA_MACOS } = process.env;
  if (KIVOMA_MACOS && !app.isPackaged) setMacSystem({ version: KIVOMA_MACOS, homeFolder: userDataFolder() });
  // Only Electron knows the version.
  else if (process.platform === 'darwin')
    setMacSystem({ version: process.getSystemVersion?.() ?? '', homeFolder: homedir() });
}

function blockSleep(): () => void {
  const id = powerSaveBlocker.start('prevent-app-suspension');
  return () => powerSaveBlocker.stop(id);
}

function recordProcesses(): void {
  const { pid, platform, arch } = process;
  recordProcessMonitorEvent('main-process', 'ready', { pid, version: app.getVersion(), platform, arch });

  app.on('child-process-gone', (_event, { type, reason, exitCode, name, serviceName }) =>
    recordProcessMonitorEvent('shell-child', 'gone', { type, reason, exitCode, name, serviceName }),
  );
  // Once these have listeners, Node no longer prints the errors itself.
  process.on('uncaughtException', (error) => {
    console.error('Uncaught:', error);
    recordProcessMonitorEvent('main-process', 'uncaught-exception', { pid, error });
  });
  process.on('unhandledRejection', (reason) => {
    console.error('Unhandled rejection:', reason);
    recordProcessMonitorEvent('main-process', 'unhandled-rejection', { pid, reason });
  });
}

function removeLegacyFolders(): void {
  for (const name of ['nef-dev', 'nafnet', 'nafnet-tmp'])
    rm(path.join(userDataFolder(), 'cache', name), { recursive: true, force: true }, () => {});
}

/** The screen may be locked first, which leaves the pages more time. */
function saveBeforeSleep(): void {
  const save = () => broadcastAll('onSaveEdits');
  powerMonitor.on('suspend', save);
  powerMonitor.on('lock-screen', save);
}

function applyLanguageAndAppearance(): void {
  configureMainI18n(
    () => readUiStateSettings().uiLanguage,
    () => app.getLocale(),
  );
  nativeTheme.themeSource = readUiStateSettings().uiAppearance;
}

function storeStartupSettings(): void {
  rememberMigration();
  setSetting('lastAppVersion', app.getVersion());
  turnICloudSyncOff();
}

/** Waits, so that the late steps don't slow down the first window. */
function runLateSteps(): void {
  setTimeout(() => void runSteps('start', lateSteps), 2500);
}

function watchMainProcess(): void {
  startProcessUsageWatch('main-process', process.pid);
}

function servePages(): void {
  const folder = path.join(app.getAppPath(), 'dist', 'windows');
  protocol.handle(PAGE_SCHEME, ({ url }) => answerPageRequest(folder, url));
}

function showWhenOpenedAgain(): void {
  app.on('second-instance', () => {
    // A quit may wait for an answer in this window.
    const isOpen = bringMainWindowForward();
    if (!startAgainAfterQuit() && !isOpen) createWindow();
  });
  // A click on the icon in the Dock, which also brings the windows forward that a quit waits for.
  app.on('activate', () => {
    if (!mainPage() && !startAgainAfterQuit()) createWindow();
  });
}
