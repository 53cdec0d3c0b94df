/*
 * Binds the decoding calls of the application's windows to the code that carries them out. A
 * decode request first becomes a plan, which decodeForWindow gets together with the asking page.
 * Settings go to the stored settings, and the cache calls to the session cache of decoded
 * pictures. The register functions only attach handlers, so registerEditModeIPC has to run before
 * a window makes its first call.
 */
import { clamp } from 'es-toolkit';
import type { DecodeCacheStats } from '../../bridge/contract/rawDecoding.ts';
import { handle, listen } from '../../bridge/main/index.ts';
import { raw16SessionCache } from '../store/index.ts';
import { appleRawHelper, planAppleRawDecode, probeAppleRaw } from './apple/appleRaw.ts';
import { planHeifDecode } from './heif/planHeifDecode.ts';
import { registerLensOperations } from './lens/index.ts';
import { planNikonDecode } from './nikon/raw16.ts';
import { nikonSdkHelper } from './nikon/sdkHelper.ts';
import { planDevelopment } from './rawDeveloper/planDevelopment.ts';
import { changeRawSettings, readRawSettings, storeCameraMatch } from './storedSettings.ts';
import { cancelDecode, decodeForWindow, prefetchDecode } from './windowDecodes.ts';

export function registerEditModeIPC(): void {
  registerDecodes();
  registerSettings();
  registerCache();
  registerLensOperations();
}

function registerDecodes(): void {
  // A Nikon decode counts as cancellable unless the caller says false. The three kinds below need
  // an explicit true, so a missing option means the opposite there.
  handle('editmodeNefRaw16', (page, filePath, options) =>
    decodeForWindow(page, planNikonDecode(filePath, options ?? {}), options?.cancellable !== false),
  );
  handle('editmodeRaw16Generic', (page, filePath, options) =>
    decodeForWindow(page, planDevelopment(filePath, options), options?.cancellable === true),
  );
  handle('editmodeAppleRaw16', (page, filePath, options) =>
    decodeForWindow(page, planAppleRawDecode(filePath, options), options?.cancellable === true),
  );
  handle('editmodeHeifRaw16', (page, filePath, options) =>
    decodeForWindow(page, planHeifDecode(filePath), options?.cancellable === true),
  );
  listen('editmodeCancelDecode', cancelDecode);
  listen('editmodePrefetchDecode', prefetchDecode);
  handle('editmodeAppleRawProbe', (_page, filePath) => probeAppleRaw(filePath));
  handle('editmodeInstalledEngines', () => ({
    nikonSdk: nikonSdkHelper() !== null,
    appleRaw: appleRawHelper() !== null,
  }));
}

function registerSettings(): void {
  handle('rawGetSettings', readRawSettings);
  handle('rawSetSettings', (_page, patch) => ({ ok: true as const, settings: changeRawSettings(patch) }));
  handle('rawCameraMatchSet', (_page, filePath, matchKey, match) => ({
    ok: storeCameraMatch(filePath, matchKey, match),
  }));
  // No exposure value is stored for a file: the camera match settles the brightness of a decode.
  handle('librawAutoEvSet', () => ({ ok: false }));
}

function registerCache(): void {
  handle('editmodeCacheStats', raw16SessionCache.getStats);
  handle('editmodeCacheSetBudget', (_page, bytes) => fitCacheInto(bytes));
  handle('editmodeCacheClear', raw16SessionCache.clearAll);
}

const USUAL_IMAGE_BYTES = 150_000_000;

/** The cache counts pictures, not bytes. */
function fitCacheInto(bytes: number): DecodeCacheStats {
  const { entries, approxBytes } = raw16SessionCache.getStats();
  // The mean size of the pictures held now turns bytes into a count: 4 entries of 600 MB in all
  // make 150 MB each, so a budget of 1 GB gives 6. An empty cache has no mean and takes the usual
  // size.
  const count = Math.floor(bytes / (entries > 0 ? approxBytes / entries : USUAL_IMAGE_BYTES));
  // Even a budget of 0 keeps one picture, and a huge one stops at ten. A budget that is not a
  // number leaves the capacity as it was.
  if (!Number.isNaN(count)) raw16SessionCache.setCapacity(clamp(count, 1, 10));
  return raw16SessionCache.getStats();
}
