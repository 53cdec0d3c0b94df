/** The large preview of a still, with the turn that shows it upright. */
export interface NormalizedPreview {
  /** Empty when no preview could be made. */
  dataUrl: string;
  /** EXIF orientation, 1 to 8. */
  sourceOrientation: number;
  pixelsUpright: boolean;
  displayWidth: number;
  displayHeight: number;
  overlayTransform: { cssTransform: string; rotation: number; swapAxes: boolean };
}

/** What a window needs to know to lay a preview out. */
export type PreviewShape = Omit<NormalizedPreview, 'dataUrl' | 'overlayTransform'>;

/**
 * Why there is no preview, in this order: the file is not there; its disk does not answer; it is a RAW file without a
 * picture to show; it is sound but too large; it is of a kind that we don't know; it can't be read.
 */
export type PreviewFailure = 'missing' | 'silent' | 'noPreview' | 'tooLarge' | 'unsupported' | 'damaged';

/** A preview that a page can load by its address. The version changes with the file. */
export type PreparedPreview =
  ({ ok: true; version: string } & PreviewShape) | { ok: false; failure: PreviewFailure };
