import type { EditPayload } from '../../../common/edit/editParams.ts';
import { deleteEditedPreview, discardEditedPictures } from '../../state/index.ts';
import {
  cancelDeferredArtifactJob,
  type Effect,
  flushDeferredArtifacts,
  postponeArtifactJobs,
  runArtifactJob,
  scheduleDeferredArtifactJob,
  syncArtifactsNow,
} from './artifactJobs.ts';

interface Change {
  /** A display path. */
  filePath: string;
  /** The edit that the change builds on. Nothing happens when another one is stored by now. */
  replaces?: EditPayload | null | undefined;
  /** When the user has made it; now, unless given. */
  changedAt?: number | undefined;
  /** As in `editParameters`. */
  isReset?: boolean | undefined;
}

interface Save extends Change {
  payload: EditPayload;
  /** Runs as soon as the record is stored. */
  afterSave?: Effect | undefined;
  /** Makes the edited preview and thumbnail. */
  syncArtifacts?: Effect | undefined;
  /** Has the pictures made a moment later, without waiting for them. */
  deferArtifacts?: boolean | undefined;
}

interface Clear extends Change {
  /** Runs as soon as the record is gone. */
  afterClear?: Effect | undefined;
  /** For many at once: the caller has their thumbnails made anew together. */
  leavesThumbnail?: boolean | undefined;
}

const listeners = new Set<(filePath: string) => unknown>();

function announceChange(filePath: string): void {
  for (const listener of listeners) listener(filePath);
}

async function save(change: Save): Promise<boolean> {
  const { filePath, replaces, changedAt, isReset, payload, afterSave, syncArtifacts, deferArtifacts } =
    change;
  const { paramsJson, cropJson } = payload;
  if (!(await window.vexaAPI.editParamsSet(filePath, paramsJson, cropJson, replaces, changedAt, isReset)))
    return false;
  announceChange(filePath);
  await afterSave?.();
  if (deferArtifacts) scheduleDeferredArtifactJob(filePath, syncArtifacts);
  else {
    cancelDeferredArtifactJob(filePath);
    await syncArtifactsNow(filePath, syncArtifacts);
  }
  return true;
}

/** Deletes the record at once, so that an edit saved a moment later stays. Its pictures may wait for a running job. */
async function clear(change: Clear): Promise<boolean> {
  const { filePath, replaces, changedAt, isReset, afterClear, leavesThumbnail } = change;
  const discardPictures = leavesThumbnail ? deleteEditedPreview : discardEditedPictures;
  if (!(await window.vexaAPI.editParamsDelete(filePath, isReset, replaces, changedAt))) return false;
  announceChange(filePath);
  cancelDeferredArtifactJob(filePath);
  await Promise.all([runArtifactJob(filePath, () => discardPictures(filePath)), afterClear?.()]);
  return true;
}

/** How a window stores and removes edits. Both answer whether it was done. */
export const persistedEditState = {
  save,
  clear,
  /** Tells of the changes that this window makes; the main process tells of all others. Returns its cleanup. */
  onChange(listener: (filePath: string) => unknown): () => void {
    listeners.add(listener);
    return () => void listeners.delete(listener);
  },
  /** `editedAt` is the `updatedAt` of the edit that the preview shows. */
  savePreview: (filePath: string, jpegBase64: string, editedAt: number) =>
    window.vexaAPI.exportSaveEditedPreview(filePath, jpegBase64, editedAt),
  deletePreview: deleteEditedPreview,
  scheduleDeferredArtifactJob,
  flushDeferredArtifacts,
  postponeArtifactJobs,
};
