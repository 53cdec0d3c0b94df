import { uniq } from 'es-toolkit';
import { forEachConcurrent } from '../../../common/base/forEachConcurrent.ts';
import {
  buildPersistedEditPayloadFromClipboard,
  type EditClipboard,
} from '../../../common/edit/clipboard.ts';
import { useFileStore } from '../../state/index.ts';
import { uprightSizeOf } from '../source/onSensor.ts';
import { persistedEditState } from './persistedEditState.ts';

/** Pasting onto a still is mostly waiting for the main process, so several stills are done at the same time. */
const STILLS_AT_ONCE = 16;

interface PasteOntoFiles {
  clip: EditClipboard;
  /** Display paths. */
  filePaths: readonly string[];
  mergeSdkState?: boolean;
  /** Has the viewer draw the pasted edit afresh. */
  deletePreview?: boolean;
  afterSave?: (filePath: string) => unknown;
}

/**
 * Pastes an edit onto stills. After a failure, no further still is begun, and the error is thrown once those under way
 * are done. Stills that are done keep the pasted edit.
 */
export async function applyClipboardToFiles({
  clip,
  filePaths,
  mergeSdkState,
  deletePreview,
  afterSave,
}: PasteOntoFiles): Promise<void> {
  const failures: unknown[] = [];
  const paste = async (filePath: string) => {
    const sourcePath = useFileStore.getState().resolveVariantSourcePath(filePath);
    const pasteOnce = async () => {
      const existingRow = await window.vexaAPI.editParamsGet(filePath);
      const size = uprightSizeOf(sourcePath);
      return persistedEditState.save({
        filePath,
        replaces: existingRow,
        payload: buildPersistedEditPayloadFromClipboard({
          clip,
          existingRow,
          size,
          sourcePath,
          mergeSdkState,
        }),
        afterSave: () => afterSave?.(filePath),
      });
    };
    while (!(await pasteOnce()));
    if (deletePreview) void persistedEditState.deletePreview(filePath);
  };
  await forEachConcurrent(STILLS_AT_ONCE, uniq(filePaths), async (filePath) => {
    if (failures.length === 0) await paste(filePath).catch((error) => failures.push(error));
  });
  if (failures.length > 0) throw failures[0];
}
