import { create } from 'zustand';

export const useOpenDialog = create<'import' | 'organize-run' | null>(() => null);

/** One that is open stays: it may be copying. */
export const openImport = () => useOpenDialog.setState((open) => open ?? 'import', true);
export const openOrganizeRun = () => useOpenDialog.setState((open) => open ?? 'organize-run', true);
export const closeDialog = () => useOpenDialog.setState(null, true);
