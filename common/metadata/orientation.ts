/** What an EXIF orientation means for showing a picture and its focus area upright. */
import type { AfPoint } from './fileMetadata.ts';

/** Whether an EXIF orientation holds a quarter turn. */
export const isRotated90 = (orientation: number) => orientation >= 5 && orientation <= 8;

/**
 * How to show a thumbnail upright, for each EXIF orientation but the first. A picture that lies on its side gets a box
 * with width and height exchanged, which covers the picture's area once it is turned.
 */
const ORIENTATION_STYLES: Readonly<Partial<Record<number, { transform: string; isLying: boolean }>>> = {
  2: { transform: 'scaleX(-1)', isLying: false },
  3: { transform: 'rotate(180deg)', isLying: false },
  4: { transform: 'scaleY(-1)', isLying: false },
  5: { transform: 'scaleX(-1) rotate(90deg)', isLying: true },
  6: { transform: 'rotate(90deg)', isLying: true },
  7: { transform: 'scaleX(-1) rotate(-90deg)', isLying: true },
  8: { transform: 'rotate(-90deg)', isLying: true },
};

/** Undefined for a thumbnail whose pixels are upright. */
export function thumbOrientationStyle(orientation: number | null | undefined, isUpright: boolean) {
  return isUpright ? undefined : ORIENTATION_STYLES[orientation ?? 1];
}

type AfArea = Pick<AfPoint, 'x' | 'y' | 'w' | 'h' | 'imgW' | 'imgH'>;

/** The centre and the size of a focus area, as fractions of the upright picture. */
export interface AfBox {
  nx: number;
  ny: number;
  nw: number;
  nh: number;
}

/**
 * The EXIF orientations that count from the right, and those that count from the bottom, after width and height have
 * been exchanged where the orientation asks for it.
 */
const FROM_RIGHT = [2, 3, 6, 7];
const FROM_BOTTOM = [3, 4, 7, 8];

/** The same focus area in the pixels of the upright picture. */
export function rotateAfPointForPreRotated<Point extends AfArea>(point: Point, orientation: number): Point {
  const { x, y, w, h, imgW, imgH } = point;
  const turned = isRotated90(orientation)
    ? { ...point, x: y, y: x, w: h, h: w, imgW: imgH, imgH: imgW }
    : point;
  return {
    ...turned,
    x: FROM_RIGHT.includes(orientation) ? turned.imgW - turned.x : turned.x,
    y: FROM_BOTTOM.includes(orientation) ? turned.imgH - turned.y : turned.y,
  };
}

/** The way back: from the pixels of the upright picture to those of the stored one. */
export const rotateAfPointFromUpright = <Point extends AfArea>(point: Point, orientation: number): Point =>
  rotateAfPointForPreRotated(point, { 6: 8, 8: 6 }[orientation] ?? orientation);

/** Undefined when the camera didn't record which picture its pixels refer to. */
export function mapAfPointToDisplayBox(point: AfArea, orientation: number): AfBox | undefined {
  const { x, y, w, h, imgW, imgH } = rotateAfPointForPreRotated(point, orientation);
  return imgW > 0 && imgH > 0 ? { nx: x / imgW, ny: y / imgH, nw: w / imgW, nh: h / imgH } : undefined;
}
