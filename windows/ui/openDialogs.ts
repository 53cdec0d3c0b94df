import { createStore } from 'zustand/vanilla';

/** The open dialogs. The last one is on top, and all that lies outside it is out of reach. */
export const openDialogs = createStore<readonly HTMLDialogElement[]>(() => []);

/** Returns a function that unregisters the dialog. */
export function addOpenDialog(dialog: HTMLDialogElement): () => void {
  openDialogs.setState((dialogs) => [...dialogs, dialog], true);
  return () => openDialogs.setState((dialogs) => dialogs.filter((other) => other !== dialog), true);
}
