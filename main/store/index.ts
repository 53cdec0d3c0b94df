/**
 * The library database. All else reads and writes it through these functions. They run on the main event loop, so each
 * must be short. Older and newer versions of the application open the same database: add tables and columns in
 * `schema.ts`, and columns of existing tables in `migrations/index.ts` too. Leave the meaning of existing ones as it is.
 */
export { inTransaction, isLibraryOpen } from './connection.ts';
export * from './files/index.ts';
export * from './folders/index.ts';
export { giveWayToCopy, startInspections, updateRecordsCopy } from './inspection.ts';
export * from './marks/index.ts';
export {
  applyRuntimeMemoryBudget,
  clearRuntimeMediaCaches,
  readDisplayMemoryBudgetProfile,
  readDisplayMemoryBudgetSetting,
  resolveStartupMemoryCeilingMb,
} from './memoryBudget.ts';
export {
  asLibraryUnavailable,
  closeLibrary,
  getCachePath,
  getDbPath,
  getRecordsCopyPath,
  openLibrary,
  timeOfCopyTakenUp,
  withLibraryForReading,
} from './open.ts';
export { readPreflightUiLanguagePreference, shouldShowInitial300MigrationPrompt } from './preflight.ts';
export { readPreviewMemoryCache, writePreviewMemoryCache } from './previewMemoryCache.ts';
export { type Raw16SessionImage, type Raw16SessionKey, raw16SessionCache } from './raw16SessionCache.ts';
export { lacksLastChanges } from './recordsCopy.ts';
export { deleteSettingsByPrefix, getSetting, readJsonSetting, setSetting } from './settings.ts';
export { readUiStateSettings, writeUiStateSettings } from './uiState.ts';
export { countChanges, getOrganizeDb, startPeriodicShrink, walCheckpoint } from './upkeep.ts';
export { flushLibrary } from './userWork.ts';
