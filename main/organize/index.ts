/** Files new stills into folders of their year and month: from a card, or from a folder that is watched. */
export { stopTransfers } from './applyTransfer.ts';
export { stopOrganizeAutoImport } from './autoImport.ts';
export { scanTargetsForChangedPaths } from './configuredRun.ts';
export { registerImportIPC, registerOrganizeIPC } from './operations.ts';
export { applyOrganize, previewOrganize } from './organize.ts';
export { loadOrganizeSettings } from './settings.ts';
