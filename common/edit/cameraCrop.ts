// A camera may crop its pictures: by a border, or to a square. Stored crops refer to the whole sensor, but a RAW file's
// JPEG, its focus point and mostly its metadata know only what the camera has kept.
import type { Size } from '../base/size.ts';
import type { PixelSize } from '../metadata/pixelSize.ts';
import { type CropRect, DEFAULT_CROP } from './crop.ts';

/** Whether the camera has left out more than the sensor's border, say for a square or a digital zoom. */
export const isReframedByCamera = (cameraCrop: CropRect | null | undefined): boolean =>
  Boolean(cameraCrop && Math.min(cameraCrop.w, cameraCrop.h) < 0.96);

/** Where something lies on the sensor, and how large that is in the same pixels. */
export interface PlaceOnSensor {
  x: number;
  y: number;
  sensor: PixelSize;
}

/**
 * Answers where a picture of this size lies on the sensor, or what is measured in its pixels. All sizes are those of
 * upright pictures. With some cameras the JPEG shows the whole sensor, and with others the metadata name the sensor's
 * size. To find that out, pass the size in the metadata as `other` for a JPEG, and the size of the JPEG for what the
 * metadata say.
 */
export function placeOnSensor(
  size: PixelSize,
  cameraCrop: CropRect | null,
  other: PixelSize = size,
): PlaceOnSensor {
  if (!cameraCrop || isWholeSensor(size, cameraCrop, other)) return { x: 0, y: 0, sensor: size };
  const { x, y, w, h } = cameraCrop;
  const sensor = { w: Math.round(size.w / w), h: Math.round(size.h / h) };
  return { x: Math.round(x * sensor.w), y: Math.round(y * sensor.h), sensor };
}

/**
 * Answers which part of the `sensor` the camera's JPEG shows, however small it is: what the camera has kept, or all. Only
 * its size tells.
 */
export function partShownBy(jpeg: Size, sensor: Size, cameraCrop: CropRect | null | undefined): CropRect {
  if (!cameraCrop) return DEFAULT_CROP;
  const kept = { w: cameraCrop.w * sensor.width, h: cameraCrop.h * sensor.height };
  const isWhole = isWholeSensor({ w: jpeg.width, h: jpeg.height }, cameraCrop, kept);
  return isWhole ? DEFAULT_CROP : cameraCrop;
}

function isWholeSensor(size: PixelSize, { w, h }: CropRect, other: PixelSize): boolean {
  const whole = { w: other.w / w, h: other.h / h };
  const isEqual = Math.abs(size.w - whole.w) <= 1 && Math.abs(size.h - whole.h) <= 1;
  return isEqual || (haveSameShape(size, whole) && !haveSameShape(size, other));
}

export const haveSameShape = (a: PixelSize, b: PixelSize) =>
  Math.abs(a.w * b.h - b.w * a.h) <= 0.02 * a.w * b.h;
