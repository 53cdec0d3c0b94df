import {
  type DisplayMemoryBudget,
  type DisplayMemoryBudgetProfile,
  getDisplayMemoryBudgetProfile,
  getRecommendedDisplayMemoryBudget,
} from '../../common/settings/memoryBudget.ts';
import { clearPreviewMemoryCache, setPreviewMemoryCacheMaxBytes } from './previewMemoryCache.ts';
import { raw16SessionCache } from './raw16SessionCache.ts';
import { readUiStateSettings } from './uiState.ts';

export function readDisplayMemoryBudgetSetting(): DisplayMemoryBudget {
  return readUiStateSettings().displayMemoryBudget;
}

/** Asked anew at each use, so that a change of the budget takes effect with the next one. */
export function readDisplayMemoryBudgetProfile(
  budget = readDisplayMemoryBudgetSetting(),
): DisplayMemoryBudgetProfile {
  return getDisplayMemoryBudgetProfile(budget, { isWin: process.platform === 'win32' });
}

/** The heap limit that suits a machine with so much memory. */
export function resolveStartupMemoryCeilingMb(totalBytes: number): number {
  return readDisplayMemoryBudgetProfile(getRecommendedDisplayMemoryBudget(totalBytes)).memoryCeilingMb;
}

/** Gives the two caches of decoded and encoded images the sizes of the budget. */
export function applyRuntimeMemoryBudget(budget = readDisplayMemoryBudgetSetting()): DisplayMemoryBudget {
  const profile = readDisplayMemoryBudgetProfile(budget);
  raw16SessionCache.setCapacity(profile.raw16SessionCacheSlots);
  setPreviewMemoryCacheMaxBytes(profile.previewBufferCacheMaxBytes);
  return budget;
}

export function clearRuntimeMediaCaches(): void {
  raw16SessionCache.clearAll();
  clearPreviewMemoryCache();
}
