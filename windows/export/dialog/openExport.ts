import { create } from 'zustand';

/** Display paths; null while the main window's dialog is closed. */
export const useExportTargets = create<readonly string[] | null>(() => null);

export const openExport = (filePaths: readonly string[]) => useExportTargets.setState(filePaths, true);
export const closeExport = () => useExportTargets.setState(null, true);
