// All that is decided about an item before its pixels are touched.
import { parseRecordJson } from '../../../common/base/json.ts';
import { isHeifPath } from '../../../common/decoding/fileKinds.ts';
import type { RawSettings } from '../../../common/decoding/rawSettings.ts';
import { type Edit, editToDraw, isReadableRow } from '../../../common/edit/edit.ts';
import type { EditPayload } from '../../../common/edit/editParams.ts';
import type { EditEngine, EngineOffers } from '../../../common/edit/engine.ts';
import { sanitizePersistedHlgAutoToneParams } from '../../../common/edit/hlg.ts';
import { isLegacyDefaultLikeEditRow } from '../../../common/edit/storedEdit.ts';
import { isHeifExportFormat } from '../../../common/export/exportQuality.ts';
import type { ExportSettings } from '../../../common/export/exportSettings.ts';
import { canUseNativeHeif422Export, canUseNativeHeifExport } from '../../../common/export/platformGates.ts';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { rawFailureTexts } from '../../i18n/index.ts';
import { useFileStore } from '../../state/index.ts';
import { decodingEngineOf, resolveQueuedExportEditMode } from './engine.ts';
import { isHlgStill, isNikonHlgHeifSource } from './hlg.ts';

/** What is read once for all items of a run. */
export interface ExportRun {
  runId: number;
  rawSettings: RawSettings;
  offers: EngineOffers;
}

interface StoredStill {
  /** For an edit variant, the path of its file. */
  sourcePath: string;
  row: EditPayload | null;
  metadata: FileMetadata | null;
}

export interface ExportPlan extends StoredStill, ExportRun {
  edit: Edit;
  /** The one that decodes the source; `jpg` for a file that is a picture already. */
  engine: EditEngine;
  /** With JPEG in place of a HEIF that can't be made. */
  settings: ExportSettings;
  /** The camera maker's SDK develops and encodes it, without our renderer. */
  isNikonHlgHeif: boolean;
}

export async function readStoredStill(displayPath: string): Promise<StoredStill> {
  const sourcePath = useFileStore.getState().resolveVariantSourcePath(displayPath);
  const [row, metadata] = await Promise.all([
    window.vexaAPI.editParamsGet(displayPath),
    metadataOf(sourcePath),
  ]);
  return { sourcePath, row, metadata };
}

/**
 * The file's full metadata. Reading it also puts it into the library, from where the exported file gets its Exif data.
 */
async function metadataOf(filePath: string): Promise<FileMetadata | null> {
  const { fileMetadataMap, batchSetFileMetadata } = useFileStore.getState();
  const known = fileMetadataMap.get(filePath);
  if (known && !known._partialFromIndex) return known;
  const metadata = await window.vexaAPI.getMetadata(filePath);
  if (metadata) batchSetFileMetadata([{ filePath, metadata }]);
  return metadata ?? known ?? null;
}

export function planExport(still: StoredStill, wanted: ExportSettings, run: ExportRun): ExportPlan {
  const { sourcePath, row, metadata } = still;
  if (row && !isReadableRow(row)) throw new Error(rawFailureTexts().unreadableEdit);
  const context = { ...run, sourcePath };
  const edit = editToDraw(row);
  const wantsHeif = isHeifExportFormat(wanted.format) && canUseNativeHeifExport();
  // When the user has only chosen the embedded JPEG, and changed nothing, a HEIF is made without that choice. It would
  // lose its HDR otherwise.
  const losesPin = wantsHeif && edit.engine === 'jpg' && isLegacyDefaultLikeEditRow(row, run.rawSettings);
  const editMode = resolveQueuedExportEditMode(losesPin ? { ...edit, enginePinned: false } : edit, context);

  const isNikonHlg = isNikonHlgHeifSource({ sourcePath, engine: editMode, metadata, edit });
  const isHlg = isNikonHlg || (isHeifPath(sourcePath) && isHlgStill(metadata, edit));
  const isHeif = wantsHeif && (!isHlg || canUseNativeHeif422Export());
  const isNikonHlgHeif = isHeif && isNikonHlg;
  return {
    ...still,
    ...run,
    edit: isNikonHlgHeif
      ? { ...edit, params: sanitizePersistedHlgAutoToneParams(edit.params, parseRecordJson(row?.cropJson)) }
      : edit,
    engine: decodingEngineOf(editMode, context),
    settings: isHeif ? wanted : { ...wanted, format: 'jpg' },
    isNikonHlgHeif,
  };
}
