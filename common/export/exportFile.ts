import type { Rectangle } from '../base/rectangle.ts';
import type { NikonDecodeOptions } from '../decoding/rawDecoding.ts';
import type { EditVariantEngine } from '../edit/editVariant.ts';
import type { FileMetadata } from '../metadata/fileMetadata.ts';

/** What developed the pixels of an exported picture. */
type SourceEngine = Exclude<EditVariantEngine, 'custom'> | 'dng-sdk';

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

/** What the camera's data and the colour profile of an export come from. */
export interface ExportSource {
  /** The library file that the picture was made from; may be empty. */
  originalPath?: string;
  sourceEngine?: SourceEngine;
  /** Wins over the original's metadata, field by field. */
  metadataOverride?: ExifSourceMetadata;
}

export interface ExportDestination extends Pick<ExportSource, 'originalPath'> {
  /** The run whose overwrite policy applies. */
  runId: number;
  /** Gets a number when the run has used the name already, or when it is the original's own. */
  savePath: string;
}

/** What became of a file that was to be written. An existing one may have been kept, or the run stopped. */
export type ExportSaveResult =
  | { ok: true; path: string; size: number; skipped?: never; cancelled?: never }
  | { ok: true; skipped: true; cancelled?: never }
  | { ok: false; cancelled: true; skipped?: never }
  | (ExportFailed & { skipped?: never; cancelled?: never });

export interface ExportFailed {
  ok: false;
  error: string;
  /** The smallest that the file could be made, when it was too large. */
  size?: number;
}

export interface JpegExport extends ExportSource {
  /** The encoded picture, upright. */
  data: Uint8Array;
}

/** Red, green and blue with 8 bits each, top row first. */
export interface JpegEncodeRequest {
  width: number;
  height: number;
  pixelData: Uint8Array;
  /** 0 to 1. */
  quality: number;
}

export interface JpegSaveRequest extends JpegExport, ExportDestination {
  /** Replaces an existing file whatever the run's policy. */
  overwriteConfirmed?: boolean;
  /** A file that is larger when it is finished is not written. */
  targetBytes?: number;
}

export interface SipsConversionRequest extends ExportDestination {
  srcPath: string;
  format: 'heif' | 'tiff';
  /** From 0 to 1, for HEIF. */
  quality?: number;
}

export type ChromaSubsampling = '420' | '422';

export interface HeifQuality {
  /** Highest quality to try, from 0 to 1. */
  quality?: number;
  /** The quality is lowered until the file has at most this size. */
  targetBytes?: number;
}

export interface HeifSaveRequest extends ExportSource, ExportDestination, HeifQuality {
  width: number;
  height: number;
  /** 16-bit red, green and blue samples, little-endian, top row first. */
  pixelData: Uint8Array;
  chromaSubsampling?: ChromaSubsampling;
  colorMode: 'hlg' | 'sdr';
}

type SdkSlider =
  | 'exposure'
  | 'temperature'
  | 'tint'
  | 'highlights'
  | 'shadows'
  | 'contrast'
  | 'saturation'
  | 'colorTone'
  | 'sharpness'
  | 'clarity'
  | 'dehaze'
  | 'luminanceNR'
  | 'kelvin';

/** What the camera maker's SDK is told of an edit: its sliders, and the choices that only this engine has. */
export type SdkEditParams = NikonDecodeOptions & Partial<Record<SdkSlider, number>>;

export interface SdkGeometry {
  /** In fractions of the source. */
  cropRect: Rectangle;
  /** In quarter turns. */
  baseRotation90: number;
  /** In degrees. */
  rotation: number;
  autoCropEnabled: boolean;
  outputWidth: number;
  outputHeight: number;
}

export interface NikonHlgHeifRequest extends Omit<ExportDestination, 'originalPath'>, HeifQuality {
  nefPath: string;
  editParams: SdkEditParams;
  geometry: SdkGeometry;
}

/** An encoded picture that the camera maker's SDK has developed. */
export interface NikonRender {
  ok: true;
  /** As Base64 text. */
  dataB64: string;
  isHLG: boolean;
  sdkFormat: 'jpeg' | 'png' | 'heic';
}

/** A still at its full size that needs no turning, in a form that every window can decode. */
export interface UprightStill {
  data: Uint8Array<ArrayBuffer>;
  type: 'image/jpeg' | 'image/png';
  width: number;
  height: number;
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
