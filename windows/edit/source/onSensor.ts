import { placeOnSensor } from '../../../common/edit/cameraCrop.ts';
import type { CropRect } from '../../../common/edit/crop.ts';
import {
  displaySizeForOrientation,
  type PixelSize,
  parsePixelSize,
} from '../../../common/metadata/pixelSize.ts';
import { useFileStore } from '../../state/index.ts';
import { getSourceSize, isRaw16 } from '../renderSource.ts';
import type { StillPicture } from './stillPicture.ts';

/** How far the picture is continued beyond its edges, as a part of its size. */
const MARGIN = 0.02;

/**
 * A picture as its edit expects it. Crops and repairs refer to the whole sensor, as a decode shows it. A camera's JPEG
 * gets its place there, with nothing around it but a narrow margin: a smoothed edge must not turn dark, nor the corners
 * of a straightened picture.
 */
export function onSensor<Picture extends Pick<StillPicture, 'source' | 'fullSize' | 'cameraCrop'>>(
  picture: Picture,
  cameraCrop: CropRect | null,
  sourcePath: string,
): Picture {
  const { source } = picture;
  if (!cameraCrop || isRaw16(source)) return picture;
  const { width, height } = getSourceSize(source);
  const shown = picture.fullSize ?? { width, height };
  const size = { w: shown.width, h: shown.height };
  const named = uprightSizeOf(sourcePath) ?? size;
  const { x, y, sensor } = placeOnSensor(size, cameraCrop, named);
  const whole = placeOnSensor(named, cameraCrop, size).sensor;
  const fullSize = { width: whole.w, height: whole.h };
  if (sensor === size) return { ...picture, fullSize, cameraCrop };

  const scale = width / size.w;
  const canvas = new OffscreenCanvas(Math.round(sensor.w * scale), Math.round(sensor.h * scale));
  const context = canvas.getContext('2d');
  if (!context) throw new Error('There is no memory for the picture');
  const [left, top] = [Math.round(x * scale), Math.round(y * scale)];
  const [across, down] = [MARGIN * width, MARGIN * height];
  context.drawImage(source, left - across, top - down, width + 2 * across, height + 2 * down);
  context.drawImage(source, left, top);
  return { ...picture, source: canvas.transferToImageBitmap(), fullSize, cameraCrop };
}

/** As the metadata name it. */
export function uprightSizeOf(sourcePath: string): PixelSize | null {
  const metadata = useFileStore.getState().fileMetadataMap.get(sourcePath);
  const resolution = parsePixelSize(metadata?.resolution);
  return resolution ? displaySizeForOrientation(resolution, metadata?.orientation ?? 1) : null;
}
