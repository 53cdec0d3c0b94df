import type { Rectangle } from '../base/rectangle.ts';
import type { EditVariantEngine } from '../edit/editVariant.ts';
import type { FileMetadata } from '../metadata/fileMetadata.ts';

/** What developed the pixels of an exported picture. */
export type SourceEngine = Exclude<EditVariantEngine, 'custom'>;

/** What the EXIF of a written picture is made from. */
export type ExifSourceMetadata = Pick<
  FileMetadata,
  | 'cameraMake'
  | 'cameraModel'
  | 'serialNumber'
  | 'lensMake'
  | 'lensModel'
  | 'lensSerialNumber'
  | 'focalLength'
  | 'focalLength35mm'
  | 'creationTime'
  | 'iso'
  | 'aperture'
  | 'exposureTime'
  | 'latitude'
  | 'longitude'
  | 'orientation'
>;

/** What became of a file that was to be written. An existing one may have been kept, or the run stopped. */
export type ExportSaveResult =
  | { ok: true; size?: number; skipped?: true }
  | { ok: false; cancelled: true }
  | { ok: false; cancelled?: undefined; error: string; size?: number };

export interface HeifSaveRequest {
  savePath: string;
  width: number;
  height: number;
  /** 16-bit red, green and blue samples, little-endian, top row first. */
  pixelData: Uint8Array;
  originalPath?: string;
  metadataOverride?: ExifSourceMetadata;
  sourceEngine: SourceEngine;
  /** Highest quality to try, from 0 to 1. */
  quality?: number;
  chromaSubsampling?: '420' | '422';
  targetBytes?: number;
  colorMode: 'hlg' | 'sdr';
}

export interface NikonHlgHeifRequest {
  nefPath: string;
  savePath: string;
  editParams: unknown;
  geometry: {
    /** In fractions of the source. */
    cropRect: Rectangle;
    /** In quarter turns. */
    baseRotation90: number;
    /** In degrees. */
    rotation: number;
    autoCropEnabled: boolean;
    outputWidth: number;
    outputHeight: number;
  };
  quality?: number;
  targetBytes?: number;
}

export interface HeifNativeCapability {
  supported: boolean;
  supports422: boolean;
  error?: string;
}

export interface ExportFailureBoxRequest {
  message: string;
  detail: string;
  /** The first two are shown. */
  buttons: string[];
  /** Whether the second button also opens the camera maker's page. */
  sdkHelp?: boolean;
}

/** The picture of an edited still that lists and viewers show. */
export interface EditedPreview {
  ok: true;
  path: string;
  url: string;
  mtimeMs: number;
}
