// The start, once the desktop shell is ready. Each step relies on those before it.
import { rm } from 'node:fs';
import path from 'node:path';
import { app, ipcMain, nativeTheme, protocol } from 'electron';
import { listen, mainPage, openChannels } from '../../bridge/main/index.ts';
import { startVolumeWatcher } from '../folders/index.ts';
import { configureMainI18n } from '../i18n/index.ts';
import { readLibraryAhead } from '../library/index.ts';
import { recordProcessMonitorEvent, startProcessUsageWatch } from '../monitor/index.ts';
import { removeUnfinished } from '../pictures/index.ts';
import { initCache, readUiStateSettings, setSetting, startPeriodicShrink } from '../store/index.ts';
import { userDataFolder } from '../userDataFolder.ts';
import { foldersAsVolumes, setVolumeSystem } from '../volumes/index.ts';
import { registerApplicationOperations } from './applications/index.ts';
import { APP_ID, APP_NAME, PAGE_SCHEME } from './identity.ts';
import { openMainWindow } from './mainWindow.ts';
import { bringMainWindowForward, rebuildApplicationMenu, registerMenuOperations } from './menu/index.ts';
import { askToMigrate, rememberMigration } from './migrationQuestion.ts';
import { operations } from './operations.ts';
import { pages } from './ownWindow.ts';
import { answerPageRequest } from './pageScheme.ts';
import { isQuitting } from './quit.ts';
import { pageHasSaved } from './saveBeforeClosing.ts';
import { type Steps, toCome } from './steps.ts';
import { tellFailedStart } from './tellFailedStart.ts';
import { notifyAppUpdateIfNeeded } from './updates/index.ts';

const steps: Steps = [
  ['name the application', nameApplication],
  ['take folders for volumes, where a developer wants that', pretendVolumes],
  ['probe the processor for the raw developer', toCome],
  ['record the life of the processes', recordProcesses],
  ['remove what earlier versions left', removeLegacyFolders],
  ['remove thumbnails that the last run left unfinished', removeUnfinished],
  ['install the Nikon colour profiles', toCome],

  ['ask whether to migrate the library', askToMigrate],
  ['open the library', () => initCache()],
  ['take language and appearance from the library', followUiState],
  ['give back database memory now and then', () => startPeriodicShrink()],
  ['store what this start settled', storeStart],

  ['build the menu', rebuildApplicationMenu],
  ['answer the menu', registerMenuOperations],
  ['open files and applications', registerApplicationOperations],
  ['let pages save before they close', () => listen('previewBeforeCloseDone', pageHasSaved)],
  ...operations,
  ['read the library ahead for the window', readLibraryAhead],
  ['announce an update', announceUpdateLater],
  ['start the controller bridge', toCome],
  ['correct rotation, perspective and spots', toCome],
  ['open the channels to the windows', () => openChannels(ipcMain, pages.has)],

  ['start the AI helper', toCome],
  ['start the volume watcher', startVolumeWatcher],
  ['serve our pages', servePages],
  ['open the main window', openMainWindow],
  ['show the main window when the application is opened again', showWhenOpenedAgain],
];

/** A step that fails ends the application: what would go on is a process that nobody sees. */
export async function start(): Promise<void> {
  for (const [step, run] of steps) {
    try {
      if ((await run()) === 'quit') return app.quit();
    } catch (error) {
      recordProcessMonitorEvent('main-process', 'start-failed', { pid: process.pid, step, error });
      tellFailedStart(step, error);
      return app.exit(1);
    }
  }
}

function nameApplication(): void {
  app.setAppUserModelId(APP_ID);
  app.setName(APP_NAME);
}

/** So cards can be swapped and ejected on any machine. */
function pretendVolumes(): void {
  const { KIVOMA_VOLUMES } = process.env;
  if (KIVOMA_VOLUMES && !app.isPackaged) setVolumeSystem(foldersAsVolumes(KIVOMA_VOLUMES));
}

function recordProcesses(): void {
  const { pid, platform, arch } = process;
  recordProcessMonitorEvent('main-process', 'ready', { pid, version: app.getVersion(), platform, arch });
  startProcessUsageWatch('main-process', pid);

  app.on('child-process-gone', (_event, { type, reason, exitCode, name, serviceName }) =>
    recordProcessMonitorEvent('shell-child', 'gone', { type, reason, exitCode, name, serviceName }),
  );
  // With these, Node itself no longer says anything.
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

function followUiState(): void {
  configureMainI18n(
    () => readUiStateSettings().uiLanguage,
    () => app.getLocale(),
  );
  nativeTheme.themeSource = readUiStateSettings().uiAppearance;
}

function storeStart(): void {
  rememberMigration();
  setSetting('lastAppVersion', app.getVersion());
  setSetting('icloudSync', 'false');
  setSetting('icloudScrubSync', 'false');
}

/** The windows come first. */
function announceUpdateLater(): void {
  setTimeout(() => void notifyAppUpdateIfNeeded(), 2500);
}

function servePages(): void {
  const folder = path.join(app.getAppPath(), 'dist', 'windows');
  protocol.handle(PAGE_SCHEME, ({ url }) => answerPageRequest(folder, url));
}

function showWhenOpenedAgain(): void {
  app.on('second-instance', () => {
    if (isQuitting()) app.relaunch();
    else if (!bringMainWindowForward()) openMainWindow();
  });
  app.on('activate', () => {
    startVolumeWatcher();
    if (!mainPage()) openMainWindow();
  });
}
