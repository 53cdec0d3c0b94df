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
