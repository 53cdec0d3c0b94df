import { create } from 'zustand';

export const useOpenDialog = create<'import' | 'organize-run' | null>(() => null);

/** One that is open stays: it may be copying. */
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
