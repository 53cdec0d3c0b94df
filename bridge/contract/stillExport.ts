import type { Outcome } from '../../common/base/outcome.ts';
import type { NikonAsShotInfo, Raw16Image } from '../../common/decoding/rawDecoding.ts';
import type {
  EditedPreview,
  ExifSourceMetadata,
  ExportFailureBoxRequest,
  ExportSaveResult,
  HeifNativeCapability,
  HeifSaveRequest,
  NikonHlgHeifRequest,
  SourceEngine,
} from '../../common/export/exportFile.ts';
import type { ExportSettings } from '../../common/export/exportSettings.ts';
import { request } from './kinds.ts';

type Size = { ok: true; size: number };
type NikonRender = { ok: true; dataB64: string; isHLG: boolean; sdkFormat: string };

/** Names that end in "B64" are Base64 texts of file bytes. */
export const stillExport = {
  /** As a window last stored them, unchecked; null when none did. */
  exportGetSettings: request<[], unknown>('export:get-settings'),
  exportSetSettings: request<[settings: ExportSettings], { ok: true }>('export:set-settings'),
  exportChooseOutputDir: request<[], string | null>('export:choose-output-dir'),
  exportSaveDialog: request<[defaultName: string, format: 'jpg' | 'tiff' | 'heif'], string | null>(
    'export:save-dialog',
  ),
  /** Answers the index of the button that was pressed. */
  exportShowFailure: request<[box: ExportFailureBoxRequest], number>('export:show-failure'),
  exportResetOverwritePolicy: request<[], void>('export:reset-overwrite-policy'),

  exportSaveBlob: request<[filePath: string, dataB64: string, originalPath: string], Outcome>(
    'export:save-blob',
  ),
  exportSaveToPath: request<
    [
      savePath: string,
      dataB64: string,
      originalPath: string,
      overwriteConfirmed?: boolean,
      sourceEngine?: SourceEngine,
      metadataOverride?: ExifSourceMetadata,
    ],
    ExportSaveResult
  >('export:save-to-path'),
  exportMeasureJpegSize: request<
    [
      dataB64: string,
      originalPath: string,
      sourceEngine?: SourceEngine,
      metadataOverride?: ExifSourceMetadata,
    ],
    Outcome<Size>
  >('export:measure-jpeg-size'),
  exportConvertSips: request<
    [srcPath: string, dstPath: string, format: string, quality: number | null, originalPath: string],
    ExportSaveResult
  >('export:convert-sips'),
  exportSaveHeifNative: request<[picture: HeifSaveRequest], ExportSaveResult>('export:heif-native-save'),
  exportSaveKvr16Heif: request<[picture: HeifSaveRequest], ExportSaveResult>('export:kvr16-heif-save'),
  exportGetHeifNativeCapability: request<[], HeifNativeCapability>('export:heif-native-capability'),
  exportPhotosBuildSavepath: request<[baseName: string, ext: string], Outcome<{ ok: true; path: string }>>(
    'export:photos-build-savepath',
  ),
  exportImportToPhotos: request<[sourcePath: string], Outcome>('export:import-to-photos'),

  /** A data URL; empty when the still can't be decoded. */
  exportDecodeStillImage: request<[filePath: string], string>('export:decode-still-image'),
  exportNikonSdkDecode: request<
    [filePath: string, format: string, editParams?: unknown],
    Outcome<NikonRender> | null
  >('export:nikon-sdk-decode'),
  exportNikonSdkDecodeRaw16: request<[filePath: string, editParams?: unknown], Outcome<Raw16Image>>(
    'export:nikon-sdk-decode-raw16',
  ),
  exportNikonHlgHeif: request<[picture: NikonHlgHeifRequest], ExportSaveResult>('export:nikon-hlg-heif'),
  /** Keys of the Picture Controls that suit the file. */
  exportNikonPcList: request<[filePath: string], string[]>('export:nikon-pc-list'),
  exportNikonAsShotInfo: request<[filePath: string], NikonAsShotInfo | null>('export:nikon-as-shot-info'),

  /** Edited pictures belong to display paths. */
  exportSaveEditedThumb: request<[originalPath: string, thumbB64: string], Outcome>(
    'export:save-edited-thumb',
  ),
  exportSaveEditedPreview: request<[originalPath: string, previewB64: string], Outcome<EditedPreview>>(
    'export:save-edited-preview',
  ),
  exportGetEditedPreview: request<[originalPath: string], EditedPreview | { ok: false }>(
    'export:get-edited-preview',
  ),
  exportDeleteEditedPreview: request<[originalPath: string], Outcome>('export:delete-edited-preview'),
};
