import { showAlert } from '../../dialogs/index.ts';
import { type FileStore, inBackground, startScan, useFileStore } from '../../state/index.ts';
import { buildBlockedFolderRegistrationMessage } from './blockedFoldersMessage.ts';
import { checkFolderRegistrationCandidates } from './registration.ts';

/** The first folder can be added at any time, another one not while the library is being scanned. */
export const canAddFolders = ({ currentFolders, isScanning }: FileStore) =>
  currentFolders.length === 0 || !isScanning;

/** Lets the user choose folders and adds them. */
export async function chooseFolders(): Promise<void> {
  addFolders((await window.vexaAPI.selectFolder()) ?? []);
}

/**
 * Registers folders and scans them. A dialog names those that the library holds as a part of another folder; those that
 * are registered already are passed over.
 */
export function addFolders(folders: readonly string[]): void {
  const { currentFolders, addFolders: list } = useFileStore.getState();
  const { allowedFolders, blockedFolders } = checkFolderRegistrationCandidates(folders, currentFolders);
  if (blockedFolders.length > 0)
    void showAlert({
      text: () =>
        buildBlockedFolderRegistrationMessage(blockedFolders, { areOthersAdded: allowedFolders.length > 0 }),
    });
  if (allowedFolders.length === 0) return;

  list(allowedFolders);
  for (const folder of allowedFolders) inBackground(window.vexaAPI.persistFolderAdd(folder));
  startScan(allowedFolders, 'full');
}
