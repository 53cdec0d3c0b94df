import { tell } from '../../messages/index.ts';
import { type FileStore, inBackground, startScan, useFileStore } from '../../state/index.ts';
import { blockedFoldersMessage } from './blockedFoldersMessage.ts';
import { checkRegistration } from './registration.ts';

/** The first folder can be added at any time, another one not while the library is being scanned. */
export const canAddFolders = ({ currentFolders, isScanning }: FileStore) =>
  currentFolders.length === 0 || !isScanning;

/** Lets the user choose folders and adds them. */
export async function chooseFolders(): Promise<void> {
  addFolders((await window.vexaAPI.selectFolder()) ?? []);
}

/**
 * Registers folders, chosen or dropped, and scans them. The user is told of those that the library holds as a part of
 * another folder; those that are registered already are passed over.
 */
export function addFolders(folders: readonly string[]): void {
  const { currentFolders, addFolders: list } = useFileStore.getState();
  const { allowed, blocked } = checkRegistration(folders, currentFolders);
  if (blocked.length > 0)
    void tell({ text: () => blockedFoldersMessage(blocked, { areOthersAdded: allowed.length > 0 }) });
  if (allowed.length === 0) return;

  list(allowed);
  for (const folder of allowed) inBackground(window.vexaAPI.persistFolderAdd(folder));
  startScan(allowed, 'full');
}
