import { uniq } from 'es-toolkit';
import {
  buildPersistedEditPayloadFromClipboard,
  type EditClipboard,
} from '../../../common/edit/clipboard.ts';
import {
  displaySizeForOrientation,
  type PixelSize,
  parsePixelSize,
} from '../../../common/metadata/pixelSize.ts';
import { useFileStore } from '../../state/index.ts';
import { persistedEditState } from './persistedEditState.ts';

interface PasteOntoFiles {
  clip: EditClipboard;
  /** Display paths. */
  filePaths: readonly string[];
  mergeSdkState?: boolean;
  /** Has the viewer draw the pasted edit afresh. */
  deletePreview?: boolean;
  afterSave?: (filePath: string) => unknown;
}

/** Pastes onto one still after the other. A failure stops it there: the stills before it keep what was pasted. */
export async function applyClipboardToFiles({
  clip,
  filePaths,
  mergeSdkState,
  deletePreview,
  afterSave,
}: PasteOntoFiles): Promise<void> {
  for (const filePath of uniq(filePaths)) {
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
  }
}

function uprightSizeOf(sourcePath: string): PixelSize | null {
  const metadata = useFileStore.getState().fileMetadataMap.get(sourcePath);
  const resolution = parsePixelSize(metadata?.resolution);
  return resolution ? displaySizeForOrientation(resolution, metadata?.orientation ?? 1) : null;
}
