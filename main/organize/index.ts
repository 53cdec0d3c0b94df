/**
 * Files new stills into folders of their year and month. An import copies them from a card; Organize moves or copies
 * them from one folder, which it can watch. Both make a plan first (`planFiles.ts`). It may be old when it is carried
 * out, so `transferItem.ts` checks everything again, and replaces no file.
 */
export { stopTransfers } from './applyTransfer.ts';
export { stopOrganizeAutoImport } from './autoImport.ts';
export { scanTargetsForChangedPaths } from './configuredRun.ts';
export { registerImportIPC, registerOrganizeIPC } from './operations.ts';
export { applyOrganize, previewOrganize } from './organize.ts';
export { loadOrganizeSettings } from './settings.ts';
