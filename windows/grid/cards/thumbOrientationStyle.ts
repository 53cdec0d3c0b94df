/**
 * How to show a thumbnail upright, for each EXIF orientation but the first. A lying picture stands in a box that covers
 * the picture's area once it is turned.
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
