import { create } from 'zustand';

export const useOpenDialog = create<'import' | 'organize-run' | null>(() => null);

/** A dialog that is open already stays: it may be copying files. */
export const openImport = () => useOpenDialog.setState((open) => open ?? 'import', true);
export const openOrganizeRun = () => useOpenDialog.setState((open) => open ?? 'organize-run', true);
export const closeDialog = () => useOpenDialog.setState(null, true);

/** Resolves once no dialog is open. */
export function dialogClosed(): Promise<void> {
  return new Promise((resolve) => {
    if (useOpenDialog.getState() === null) return resolve();
    const unsubscribe = useOpenDialog.subscribe((open) => {
      if (open !== null) return;
      unsubscribe();
      resolve();
    });
  });
}
