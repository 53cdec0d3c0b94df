/*
 * Pairs a label with a function for each group of operations that the main process offers, and
 * holds the few helpers that these steps need. Loading the module registers nothing; a step takes
 * effect when its function is called. Steps written as arrow functions hand over something from
 * the shell, such as a dialog, a host object or a callback, while the others are passed as they
 * are. The helpers are function declarations, which are hoisted, so the list can name them before
 * they appear. Electron's protocol handling and default session need a ready application, so the
 * steps must run after that.
 */
import { app, nativeTheme, protocol, session } from 'electron';
import { PIXEL_ADDRESS_PREFIX } from '../../common/decoding/pixelTicket.ts';
import type { UiState } from '../../common/settings/uiState.ts';
import { registerAIIPC } from '../ai/index.ts';
import { registerAnalysisIPC } from '../analysis/index.ts';
import { registerLoupedeckIPC } from '../controller/index.ts';
import { registerPhotoReviewIPC } from '../critique/index.ts';
import { registerTrashIPC } from '../curation/index.ts';
import { registerEditModeIPC } from '../decoders/index.ts';
import { registerExportIPC } from '../export/index.ts';
import { saveBeforeMoves } from '../files/index.ts';
import { registerFrameExtractIPC } from '../frames/index.ts';
import { registerICloudIPC } from '../icloud/index.ts';
import {
  registerCacheIPC,
  registerEditParamsIPC,
  registerPersistenceIPC,
  registerRatingIPC,
} from '../library/index.ts';
import { registerLightroomIPC } from '../lightroom/index.ts';
import { registerLutIPC } from '../luts/index.ts';
import { registerExiftoolExtIPC, registerGpxIPC, registerMetadataIPC } from '../metadata/index.ts';
import { registerImportIPC, registerOrganizeIPC } from '../organize/index.ts';
import { answerPreviewRequest, registerEditedPicturesIPC, registerThumbnailIPC } from '../pictures/index.ts';
import { answerPixelRequest, namesForeignTicket, registerPixelTransferIPC } from '../pixels/index.ts';
import { isVideoPlayerActive, registerVideoPlayerIPC } from '../player/index.ts';
import { registerRemoteWebIPC, saveWorkerEdits } from '../remote/index.ts';
import { registerScannerIPC } from '../scan/index.ts';
import { answerMediaRequest } from '../video/index.ts';
import { controllerHost } from './controllerHost.ts';
import { critiqueHost } from './critiqueHost.ts';
import { chooseCardFolder, chooseFile, chooseFolderFor, chooseFolders, chooseTarget } from './dialogs.ts';
import { registerDisplayMetricsIPC } from './displayMetrics.ts';
import { registerDragIPC } from './dragAndClipboard/index.ts';
import { exportHost } from './exportHost.ts';
import { APP_NAME, MEDIA_SCHEME } from './identity.ts';
import { lightroomHost } from './lightroomHost.ts';
import { registerAcknowledgementsIPC } from './notices/index.ts';
import { playerHost } from './playerHost.ts';
import { registerPreviewWindowIPC } from './previewWindow/index.ts';
import { openWorkerWindow } from './remoteEditWorker.ts';
import { showStartupError } from './showStartupError.ts';
import type { RequiredStep } from './steps.ts';
import { registerAppUpdateIPC } from './updates/index.ts';
import { registerWorkspaceIPC } from './workspaces/index.ts';

/** The families of operations, each with the registration of its capability. */
export const operations: RequiredStep[] = [
  ['folder scanning', () => registerScannerIPC(chooseFolders)],
  ['thumbnails, previews, scrub strips', registerThumbnailIPC],
  ['metadata', () => registerMetadataIPC(chooseTarget)],
  ['drag-out and clipboard', registerDragIPC],
  ['clearing the caches', registerCacheIPC],
  ['library state', () => registerPersistenceIPC(showAppearance, quitWithoutLibrary)],
  ['ratings, colour labels, custom tags', registerRatingIPC],
  ['iCloud', registerICloudIPC],
  ['LUT folders', () => registerLutIPC(chooseFolderFor('luts'))],
  ['frame extraction', () => registerFrameExtractIPC(exportHost.chooseOutputFolder)],
  ['video player', () => registerVideoPlayerIPC(playerHost)],
  ['pictures and clips', () => protocol.handle(MEDIA_SCHEME, answerMediaScheme)],
  ['large buffers', registerPixelTransferIPC],
  ['owners of large buffers', refuseForeignTickets],
  ['AI helper', registerAIIPC],
  ['trash', registerTrashIPC],
  ['Lightroom upload', () => registerLightroomIPC(lightroomHost)],
  ['photo critique', () => registerPhotoReviewIPC(critiqueHost)],
  ['exiftool extension', registerExiftoolExtIPC],
  ['edit parameters', registerEditParamsIPC],
  ['edited previews and thumbnails', registerEditedPicturesIPC],
  ['edit-mode decodes', registerEditModeIPC],
  ['corrections of tilt, perspective and spots', registerAnalysisIPC],
  ['display metrics', registerDisplayMetricsIPC],
  ['still export', () => registerExportIPC(exportHost)],
  ['open-source notices', registerAcknowledgementsIPC],
  ['GPX positions', () => registerGpxIPC(chooseFile)],
  ['organize', () => registerOrganizeIPC(chooseFolderFor('organize'))],
  ['card import', () => registerImportIPC(chooseCardFolder)],
  ['preview window', () => registerPreviewWindowIPC(isVideoPlayerActive)],
  ['workspaces', registerWorkspaceIPC],
  ['controller', () => registerLoupedeckIPC(controllerHost)],
  ['remote web access', () => registerRemoteWebIPC({ appName: APP_NAME, openWorkerWindow })],
  ['edits by phones in photos that move', () => saveBeforeMoves(saveWorkerEdits)],
  ['update check', registerAppUpdateIPC],
];

/**
 * Electron accepts one handler for a scheme, so large buffers, previews and media files share this
 * one. The order counts: the first function that returns something decides the answer, and the
 * last has nobody behind it, so it has to answer whatever the other two leave.
 */
function answerMediaScheme(request: Request): Response | Promise<Response> {
  // Only null or undefined passes the request on. A response with an error status ends the chain,
  // and so does a promise, whatever it resolves to later, so a function that declines has to do so
  // synchronously.
  return answerPixelRequest(request) ?? answerPreviewRequest(request) ?? answerMediaRequest(request);
}

/**
 * Keeps a window from fetching the large buffer of another. A scheme's handler is not told which window asks, but this
 * listener is. A session can have only one listener of its kind.
 */
function refuseForeignTickets(): void {
  // The asterisk covers whatever follows the prefix. Addresses of the scheme without the prefix,
  // such as those of previews and clips, don't wait for this listener.
  const urls = [`${MEDIA_SCHEME}://media/${PIXEL_ADDRESS_PREFIX}*`];
  // A cancelled request fails before it reaches the scheme's handler. The listener covers the
  // default session alone, which suffices for windows from createOwnWindow, since that sets no
  // session or partition of its own. A window with another session would need its own listener.
  session.defaultSession.webRequest.onBeforeRequest({ urls }, ({ url, webContentsId }, decide) =>
    decide({ cancel: namesForeignTicket(url, webContentsId) }),
  );
}

/**
 * Handed to the registration of the library state as a callback. The setting's values must stay
 * among those that Electron accepts as a theme source.
 */
function showAppearance(appearance: UiState['uiAppearance']): void {
  // This also changes what shouldUseDarkColors reports, from which createOwnWindow picks the
  // background of a new window. The colour is read once, so a window made earlier keeps the
  // background it began with.
  nativeTheme.themeSource = appearance;
}

/** The advice of a failed start applies here too. */
function quitWithoutLibrary(error: unknown): void {
  showStartupError('load the library', error);
  // This asks the application to quit and returns, unlike app.exit, so whatever called this
  // function still runs on for a moment.
  app.quit();
}
