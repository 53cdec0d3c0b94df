import { type ColorAdjustments, DEFAULT_COLOR } from '../../../common/video/frameExtraction.ts';
import { SQUARE_PIXELS } from '../../pictures/index.ts';
import type { ClipColors } from './clipColors.ts';

/** The lookup counts from 0 to 255, so it would cut a 10-bit picture off at a quarter of its brightness. */
const EIGHT_BITS = 'format=yuv420p|yuv422p|yuv444p|yuvj420p|yuvj422p|yuvj444p';

/** A JPEG is always read with the BT.601 matrix, and ffmpeg does not convert a clip's BT.709 or BT.2020 by itself. */
const JPEG_COLORS = 'scale=out_color_matrix=bt601:out_range=pc:flags=bicubic+accurate_rnd+full_chroma_int';

/** ffmpeg's filters for a frame. A LUT goes by its mere name, and lies in the folder where ffmpeg runs. */
export function buildFilterChain(
  lutName: string | undefined,
  color: ColorAdjustments = DEFAULT_COLOR,
  matrix?: ClipColors['matrix'],
): string {
  const { brightness, contrast, saturation } = color;
  if (![brightness, contrast, saturation].every(Number.isFinite))
    throw new Error('Invalid color adjustments');

  const filters = [SQUARE_PIXELS];
  if (matrix) filters.unshift(`setparams=colorspace=${matrix}`);
  if (lutName) filters.push(`lut3d=${lutName}`);
  if (brightness !== 0 || contrast !== 1)
    filters.push(
      EIGHT_BITS,
      `lutyuv=y=clip((val-128)*${contrast}+128+${Math.round(brightness * 255)}\\,0\\,255)`,
    );
  if (saturation !== 1) filters.push(`hue=s=${saturation}`);
  return [...filters, JPEG_COLORS].join(',');
}
