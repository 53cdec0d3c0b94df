import type { EditPayload } from '../../../common/edit/editParams.ts';
import { deleteEditedPreview, discardEditedPictures } from '../../state/index.ts';
import {
  cancelDeferredArtifactJob,
  type Effect,
  flushDeferredArtifacts,
  runArtifactJob,
  scheduleDeferredArtifactJob,
  syncArtifactsNow,
} from './artifactJobs.ts';

interface Save {
  /** A display path. */
  filePath: string;
  payload: EditPayload;
  /** Runs as soon as the record is stored. */
  afterSave?: Effect | undefined;
  /** Makes the edited preview and thumbnail. */
  syncArtifacts?: Effect | undefined;
  /** Has them made a moment later, without waiting for them. */
  deferArtifacts?: boolean | undefined;
}

interface Clear {
  filePath: string;
  /** As in `editParamsDelete`. */
  isReset?: boolean | undefined;
  /** Runs as soon as the record is gone. */
  afterClear?: Effect | undefined;
}

const listeners = new Set<(filePath: string) => unknown>();

function announceChange(filePath: string): void {
  for (const listener of listeners) listener(filePath);
}

async function save({ filePath, payload, afterSave, syncArtifacts, deferArtifacts }: Save): Promise<void> {
  await window.vexaAPI.editParamsSet(filePath, payload.paramsJson, payload.cropJson);
  announceChange(filePath);
  await afterSave?.();
  if (deferArtifacts) return scheduleDeferredArtifactJob(filePath, syncArtifacts);
  cancelDeferredArtifactJob(filePath);
  await syncArtifactsNow(filePath, syncArtifacts);
}

/** The record goes at once, so that an edit saved a moment later stays. Only its pictures wait for a job that is making them. */
async function clear({ filePath, isReset, afterClear }: Clear): Promise<void> {
  await window.vexaAPI.editParamsDelete(filePath, isReset);
  announceChange(filePath);
  cancelDeferredArtifactJob(filePath);
  await Promise.all([runArtifactJob(filePath, () => discardEditedPictures(filePath)), afterClear?.()]);
}

/** The one way in which a window stores and removes edits. */
export const persistedEditState = {
  save,
  clear,
  /** Of the changes that this window makes; the main process tells of all others. Returns its cleanup. */
  onChange(listener: (filePath: string) => unknown): () => void {
    listeners.add(listener);
    return () => void listeners.delete(listener);
  },
  savePreview: (filePath: string, jpegBase64: string) =>
    window.vexaAPI.exportSaveEditedPreview(filePath, jpegBase64),
  deletePreview: deleteEditedPreview,
  scheduleDeferredArtifactJob,
  flushDeferredArtifacts,
};
