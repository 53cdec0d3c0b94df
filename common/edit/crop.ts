import { clamp, mapValues } from 'es-toolkit';
import { defineRecord, numberField, refine, required } from '../base/record.ts';
import type { Rectangle } from '../base/rectangle.ts';
import type { PixelSize } from '../metadata/pixelSize.ts';
import { clampToSlider, GEOMETRY_SLIDER_KEYS, type SliderKey } from './editParams.ts';
import { isSideways, normalizeQuarterTurns } from './geometry.ts';

/** In fractions of the picture after its quarter turns and straightening. */
export type CropRect = Readonly<Rectangle>;

export type CropOrientation = 'landscape' | 'portrait';

export const DEFAULT_CROP: CropRect = Object.freeze({ x: 0, y: 0, w: 1, h: 1 });

/** Ratios are width to height in landscape; "orig" takes the picture's own. */
export const CROP_PRESETS = [
  { key: 'free', label: 'edit.cropPreset.free', ratio: null },
  { key: 'orig', label: 'edit.cropPreset.original', ratio: null },
  { key: '1:1', label: 'edit.cropPreset.square', ratio: 1 },
  { key: '4:3', label: 'edit.cropPreset.fourThree', ratio: 4 / 3 },
  { key: '3:2', label: 'edit.cropPreset.threeTwo', ratio: 3 / 2 },
  { key: 'L', label: 'edit.cropPreset.lSize', ratio: 127 / 89 },
  { key: '16:9', label: 'edit.cropPreset.sixteenNine', ratio: 16 / 9 },
] as const;

/** Where each handle sits on the crop frame. Its letters name the edges that it moves. */
export const CROP_HANDLES = [
  { name: 'nw', x: 0, y: 0 },
  { name: 'n', x: 0.5, y: 0 },
  { name: 'ne', x: 1, y: 0 },
  { name: 'e', x: 1, y: 0.5 },
  { name: 'se', x: 1, y: 1 },
  { name: 's', x: 0.5, y: 1 },
  { name: 'sw', x: 0, y: 1 },
  { name: 'w', x: 0, y: 0.5 },
] as const;
export type CropHandle = (typeof CROP_HANDLES)[number]['name'];

export const GRID_MODES = [
  { key: 'none', label: 'edit.grid.none' },
  { key: 'thirds', label: 'edit.grid.thirds' },
  { key: 'fine', label: 'edit.grid.fine' },
  { key: 'golden', label: 'edit.grid.golden' },
  { key: 'diagonal', label: 'edit.grid.diagonal' },
  { key: 'cross', label: 'edit.grid.cross' },
] as const;
export type GridMode = (typeof GRID_MODES)[number]['key'];

const fraction = required(numberField({ min: 0, max: 1 }));
const fractionsRecord = defineRecord({ x: fraction, y: fraction, w: fraction, h: fraction });
const unlessEmpty = (rect: CropRect) => (rect.w > 0 && rect.h > 0 ? rect : undefined);

/** A rectangle with an area, each of its numbers clamped on its own. */
export const fractionRectField = refine<CropRect>({ ...fractionsRecord, default: DEFAULT_CROP }, unlessEmpty);

/** A rectangle with an area. What reaches beyond the right or the bottom edge of the picture is cut off. */
export const cropRectField = refine(fractionRectField, ({ x, y, w, h }) =>
  unlessEmpty({ x, y, w: x + w > 1 ? 1 - x : w, h: y + h > 1 ? 1 - y : h }),
);

export const normalizeCropRect = (value: unknown): CropRect | null => cropRectField.parse(value) ?? null;

/** A camera's own crop; null also for one that leaves the whole frame. */
export function normalizeSourceCropRect(value: unknown): CropRect | null {
  const rect = normalizeCropRect(value);
  return rect && !isDefaultCropRect(rect) ? rect : null;
}

export function cropRectsNearlyEqual(a: CropRect, b: CropRect, tolerance = 0.0005): boolean {
  return fractionsRecord.keys.every((key) => Math.abs(a[key] - b[key]) <= tolerance);
}

export const isDefaultCropRect = (rect: CropRect) => cropRectsNearlyEqual(rect, DEFAULT_CROP);

/** Answers the rectangle that has the same part of the picture after the picture was turned. */
export function rotateCropRectForQuarterTurn(rect: CropRect, turns: number): CropRect {
  const { x, y, w, h } = rect;
  switch (normalizeQuarterTurns(turns)) {
    case 1:
      return { x: 1 - (y + h), y: x, w: h, h: w };
    case 2:
      return { x: 1 - (x + w), y: 1 - (y + h), w, h };
    case 3:
      return { x: y, y: 1 - (x + w), w: h, h: w };
    default:
      return rect;
  }
}

export function rotateCropOrientationForQuarterTurn(
  orientation: CropOrientation,
  turns: number,
): CropOrientation {
  if (!isSideways(turns)) return orientation;
  return orientation === 'landscape' ? 'portrait' : 'landscape';
}

export function getRotatedCropNaturalSize(natural: PixelSize, turns: number): PixelSize {
  return isSideways(turns) ? { w: natural.h, h: natural.w } : natural;
}

export function defaultCropOrientationForNatural(natural: PixelSize, turns: number): CropOrientation {
  const { w, h } = getRotatedCropNaturalSize(natural, turns);
  return h > w ? 'portrait' : 'landscape';
}

/** The shape that the user has chosen for a crop. */
export interface CropAspect {
  cropPreset: string;
  /** Null means that the crop has the orientation of the picture. */
  cropOrientation: CropOrientation | null;
  cropCustomEnabled: boolean;
  cropCustomW: number;
  cropCustomH: number;
}

/** Whether the frame keeps whatever shape it is drawn in. */
export const isFreeShape = ({ cropPreset, cropCustomEnabled }: CropAspect) =>
  cropPreset === 'free' && !cropCustomEnabled;

/** Width to height in pixels, or null for any shape. `turned` is the picture's size after its quarter turns. */
export function getCropAspectRatio(aspect: CropAspect, turned: PixelSize): number | null {
  const ratio = ratioInLandscape(aspect, turned);
  const orientation = aspect.cropOrientation ?? defaultCropOrientationForNatural(turned, 0);
  return ratio !== null && orientation === 'portrait' ? 1 / ratio : ratio;
}

/** The chosen shape as width to height in fractions of the turned picture; null for any shape. */
export function frameRatioOf(aspect: CropAspect, turned: PixelSize): number | null {
  const ratio = getCropAspectRatio(aspect, turned);
  return ratio && ratio / (turned.w > 0 && turned.h > 0 ? turned.w / turned.h : 1);
}

function ratioInLandscape(aspect: CropAspect, { w, h }: PixelSize): number | null {
  const { cropPreset, cropCustomEnabled, cropCustomW, cropCustomH } = aspect;
  // A custom ratio is taken as it was entered, even one that is taller than wide.
  if (cropCustomEnabled && cropCustomW > 0 && cropCustomH > 0) return cropCustomW / cropCustomH;
  if (cropPreset === 'orig') return w > 0 && h > 0 ? Math.max(w / h, h / w) : null;
  return CROP_PRESETS.find(({ key }) => key === cropPreset)?.ratio ?? null;
}

/** A crop of this size around a centre. It is shifted, not shrunk, to stay inside the picture. */
export function cropRectFromCenter(
  centerX: number,
  centerY: number,
  width: number,
  height: number,
): CropRect {
  const { w, h } = mapValues({ w: width, h: height }, (side) => clamp(side, 0.0001, 1));
  return { x: clamp(centerX - w / 2, 0, 1 - w), y: clamp(centerY - h / 2, 0, 1 - h), w, h };
}

/** Shifted to lie inside the frame. */
export const insideFrame = ({ x, y, w, h }: CropRect) => cropRectFromCenter(x + w / 2, y + h / 2, w, h);

/** From fractions of the whole picture to those of a part of it, such as the camera's own crop. */
export function relativeTo(part: CropRect, { x, y, w, h }: CropRect): CropRect {
  return insideFrame({ x: (x - part.x) / part.w, y: (y - part.y) / part.h, w: w / part.w, h: h / part.h });
}

export function inWholePicture(part: CropRect, { x, y, w, h }: CropRect): CropRect {
  return { x: part.x + x * part.w, y: part.y + y * part.h, w: w * part.w, h: h * part.h };
}

/**
 * The largest crop of a shape, scaled to `cropSize` percent, around the middle of the current one. Where no shape is
 * chosen, it is that of the current one.
 */
export function cropRectForAspectAndSize(
  current: CropRect,
  cropSize: number,
  aspect: CropAspect,
  natural: PixelSize,
  turns: number,
): CropRect {
  const turned = getRotatedCropNaturalSize(natural, turns);
  const ratio = frameRatioOf(aspect, turned) ?? current.w / current.h;
  const scale = clampToSlider('cropSize', cropSize) / 100;
  return cropRectFromCenter(
    current.x + current.w / 2,
    current.y + current.h / 2,
    Math.min(1, ratio) * scale,
    Math.min(1, 1 / ratio) * scale,
  );
}

/** Where the crop size slider stands for a camera's own crop: at its share of the largest crop of the same shape. */
export function cropSizePercentFromSourceCropRect({ w, h }: CropRect): number {
  return clampToSlider('cropSize', Math.round(Math.max(w, h) * 1000) / 10);
}

/** What the keyboard or a knob adjusts. */
export type FocusKey = SliderKey | 'trim' | 'brushRadius' | null;

export const isGeometryFocus = (focus: FocusKey) => GEOMETRY_SLIDER_KEYS.some((key) => key === focus);

/** Whether the crop frame is shown over the whole picture. While another slider is adjusted, the cropped result is shown. */
export function isCropOverlayActive(cropEnabled: boolean, focus: FocusKey): boolean {
  return cropEnabled && (focus === null || focus === 'cropSize' || focus === 'trim');
}
