import { createMemoizer } from '../../../common/base/memoize.ts';
import type { FileEntry } from '../../../common/library/mediaFile.ts';
import type { TrashEntry } from '../../../common/library/trash.ts';
import { formatEpochMsAsWallTime } from './captureTime.ts';
import type { DisplayFileEntry } from './displayFile.ts';
import type { FileListInputs } from './fileListInputs.ts';
import { getStackedDisplayFiles } from './stackedFiles.ts';
import type { StackInputs } from './stackInputs.ts';

/** What the trash view shows. The window's store is one. */
export interface TrashInputs {
  trashMode: boolean;
  trashEntries: readonly TrashEntry[];
  /** What the trash is narrowed to: a unit, else a local day as YYYY-MM-DD, else nothing. */
  activeTrashUnit: string | null;
  activeTrashDate: string | null;
}

const trashed = createMemoizer<readonly FileEntry[]>();

/** The list that the user sees, in its order: all that selecting, stacking, exporting and moving about go by. */
export function getCurrentVisibleFiles(
  state: FileListInputs & StackInputs & TrashInputs,
): readonly DisplayFileEntry[] {
  return state.trashMode ? trashedFiles(state) : getStackedDisplayFiles(state);
}

/** What the user has chosen to see, and in which order. When a value differs, they look at another list. */
export const listCriteriaOf = (state: FileListInputs & TrashInputs): readonly unknown[] => [
  state.activeFolder,
  state.mediaMode,
  state.filters,
  state.sortBy,
  state.sortOrder,
  state.trashMode,
  state.activeTrashUnit,
  state.activeTrashDate,
];

function trashedFiles({ trashEntries, activeTrashUnit, activeTrashDate }: TrashInputs): readonly FileEntry[] {
  const isShown = ({ trashUnitId, deletedAt }: TrashEntry) => {
    if (activeTrashUnit) return trashUnitId === activeTrashUnit;
    return !activeTrashDate || formatEpochMsAsWallTime(deletedAt).startsWith(activeTrashDate);
  };
  return trashed([trashEntries, activeTrashUnit, activeTrashDate], () =>
    trashEntries.filter(isShown).map(trashEntryToFileEntry),
  );
}

export function trashEntryToFileEntry(entry: TrashEntry): FileEntry {
  const { trashPath, fileName, fileSize, deletedAt, codecType, mediaType } = entry;
  return {
    filePath: trashPath,
    fileName,
    fileSize,
    mtime: deletedAt,
    /** Without a dot, as cards in the trash show it. */
    extension: fileName.slice(fileName.lastIndexOf('.') + 1).toLowerCase(),
    codecType: codecType || 'Unknown',
    mediaType,
  };
}
