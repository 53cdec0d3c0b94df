import { app, nativeTheme, protocol } from 'electron';
import type { UiState } from '../../common/settings/uiState.ts';
import { registerTrashIPC } from '../curation/index.ts';
import {
  registerCacheIPC,
  registerEditParamsIPC,
  registerPersistenceIPC,
  registerRatingIPC,
} from '../library/index.ts';
import { registerExiftoolExtIPC, registerGpxIPC, registerMetadataIPC } from '../metadata/index.ts';
import { registerThumbnailIPC } from '../pictures/index.ts';
import { registerScannerIPC } from '../scan/index.ts';
import { answerMediaRequest } from '../video/index.ts';
import { chooseFile, chooseFolders, chooseTarget } from './dialogs.ts';
import { registerDragIPC } from './dragAndClipboard/index.ts';
import { MEDIA_SCHEME } from './identity.ts';
import { registerAcknowledgementsIPC } from './notices/index.ts';
import { showStartupError } from './showStartupError.ts';
import { type RequiredStep, toCome } from './steps.ts';
import { registerAppUpdateIPC } from './updates/index.ts';
import { registerWorkspaceIPC } from './workspaces/index.ts';

/** The families of operations, each with the registration of its capability. */
export const operations: RequiredStep[] = [
  ['folder scanning', () => registerScannerIPC(chooseFolders)],
  ['thumbnails, previews, scrub strips', registerThumbnailIPC],
  ['metadata', () => registerMetadataIPC(chooseTarget)],
  ['drag-out and clipboard', registerDragIPC],
  ['clearing the caches', registerCacheIPC],
  ['library state', () => registerPersistenceIPC(showAppearance, quitOnDamagedLibrary)],
  ['ratings, colour labels, custom tags', registerRatingIPC],
  ['iCloud', toCome],
  ['LUT folders', toCome],
  ['frame extraction', toCome],
  ['video player', toCome],
  ['pictures and clips', () => protocol.handle(MEDIA_SCHEME, answerMediaRequest)],
  ['AI helper', toCome],
  ['trash', registerTrashIPC],
  ['Lightroom upload', toCome],
  ['photo critique', toCome],
  ['exiftool extension', registerExiftoolExtIPC],
  ['edit parameters', registerEditParamsIPC],
  ['edit-mode decodes', toCome],
  ['still export', toCome],
  ['open-source notices', registerAcknowledgementsIPC],
  ['GPX positions', () => registerGpxIPC(chooseFile)],
  ['organize', toCome],
  ['card import', toCome],
  ['preview window', toCome],
  ['workspaces', registerWorkspaceIPC],
  ['controller', toCome],
  ['remote web access', toCome],
  ['update check', registerAppUpdateIPC],
];

function showAppearance(appearance: UiState['uiAppearance']): void {
  nativeTheme.themeSource = appearance;
}

/** The advice of a failed start applies here too. The user can follow it once the application has closed the file. */
function quitOnDamagedLibrary(error: unknown): void {
  showStartupError('load the library', error);
  app.quit();
}
