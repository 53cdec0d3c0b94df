import { displaySizeForOrientation, type PixelSize } from '../../../common/metadata/pixelSize.ts';

export interface PreviewLayout {
  /** The upright picture in its own pixels. */
  displaySize: PixelSize;
  /** The upright picture on the screen, when it is fitted. */
  contentW: number;
  contentH: number;
}

/** What a picture is fitted into: the area without a margin, which also keeps it clear of the top bar. */
export const fitBoxOf = ({ w, h }: PixelSize): PixelSize => ({
  w: Math.max(1, w - 64),
  h: Math.max(1, h - 96),
});

/** Fits a picture into the area. A small picture is enlarged. Undefined for one without a size. */
export function computePreviewLayout(
  buffer: PixelSize,
  area: PixelSize,
  orientation: number,
): PreviewLayout | undefined {
  const displaySize = displaySizeForOrientation(buffer, orientation);
  if (!(displaySize.w > 0 && displaySize.h > 0)) return undefined;
  const box = fitBoxOf(area);
  const fitScale = Math.min(box.w / displaySize.w, box.h / displaySize.h);
  return { displaySize, contentW: displaySize.w * fitScale, contentH: displaySize.h * fitScale };
}
