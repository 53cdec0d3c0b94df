import { isRotated90 } from './orientation.ts';

/** In pixels; a side of 0 is not known yet. */
export interface PixelSize {
  readonly w: number;
  readonly h: number;
}

export const displaySizeForOrientation = ({ w, h }: PixelSize, orientation: number): PixelSize =>
  isRotated90(orientation) ? { w: h, h: w } : { w, h };

/** Reads a resolution such as "6000x4000" or "6000 × 4000". */
export function parsePixelSize(text: string | null | undefined): PixelSize | undefined {
  const [, width, height] = /(\d+)\s*[x×]\s*(\d+)/i.exec(text ?? '') ?? [];
  const size = { w: Number(width), h: Number(height) };
  return size.w > 0 && size.h > 0 ? size : undefined;
}
