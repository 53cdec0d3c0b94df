import { handle, sendTo } from '../../bridge/main/index.ts';
import { withPhotoLock } from '../files/index.ts';
import { getTrashTotalSize } from '../store/index.ts';
import { directDelete, finishDeletion } from './directDelete.ts';
import { followMovedTrash } from './followMovedTrash.ts';
import { listUnknown } from './listUnknown.ts';
import { moveToTrash } from './moveToTrash.ts';
import { forgetMissing, permanentDelete, purgeTrashUnits } from './permanentDelete.ts';
import { broadcastRestoredFiles, restoreFromTrash } from './restoreFromTrash.ts';
import { settleInterrupted } from './settle.ts';
import { getTrashInfo } from './sidecars.ts';
import { checkRoomFor, getTrashSizeLimit, setTrashSizeLimit } from './sizeLimit.ts';
import { isTrashEnabled, setTrashEnabled } from './trashEnabled.ts';

export function registerTrashIPC(): void {
  void withPhotoLock([], finishLastRun).catch((error) => console.error('[trash]', error));

  handle('trashMoveToTrash', (sender, filePaths) =>
    moveToTrash(filePaths, (progress) => sendTo(sender, 'onTrashMoveProgress', progress)),
  );
  handle('trashRestore', (_sender, entryIds) => restoreFromTrash(entryIds));
  handle('trashPermanentDelete', (_sender, ...scope) => permanentDelete(...scope));
  handle('trashDirectDelete', (_sender, filePaths) => directDelete(filePaths));
  handle('trashPurgeUnits', (_sender, unitIds) => purgeTrashUnits(unitIds));

  handle('trashGetEntries', () => getTrashInfo().entries);
  handle('trashGetUnits', () => getTrashInfo().units);
  handle('trashGetSize', getTrashTotalSize);
  handle('trashGetInfo', getTrashInfo);

  handle('trashGetEnabled', isTrashEnabled);
  handle('trashSetEnabled', (_sender, isEnabled) => setTrashEnabled(isEnabled));
  handle('trashGetSizeLimit', getTrashSizeLimit);
  handle('trashSetSizeLimit', (_sender, limitGB) => setTrashSizeLimit(limitGB));
  handle('trashCheckOverflow', (_sender, filePaths) => checkRoomFor(filePaths));
}

async function finishLastRun(): Promise<void> {
  followMovedTrash();
  await finishDeletion();
  await broadcastRestoredFiles(await settleInterrupted());
  await listUnknown();
  await forgetMissing();
}
