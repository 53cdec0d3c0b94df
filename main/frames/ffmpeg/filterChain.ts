import { type ColorAdjustments, DEFAULT_COLOR } from '../../../common/video/frameExtraction.ts';
import { SQUARE_PIXELS } from '../../pictures/index.ts';
import type { ClipColors } from './clipColors.ts';

/** The lookup counts from 0 to 255, so it would cut a 10-bit picture off at a quarter of its brightness. */
const EIGHT_BITS = 'format=yuv420p|yuv422p|yuv444p|yuvj420p|yuvj422p|yuvj444p';

/** A JPEG is always read with the BT.601 matrix, and ffmpeg does not convert a clip's BT.709 or BT.2020 by itself. */
const JPEG_COLORS = 'scale=out_color_matrix=bt601:out_range=pc:flags=bicubic+accurate_rnd+full_chroma_int';

/** ffmpeg's filters for a frame. */
export function buildFilterChain(
  lutPath: string | undefined,
  color: ColorAdjustments = DEFAULT_COLOR,
  matrix?: ClipColors['matrix'],
): string {
  const { brightness, contrast, saturation } = color;
  if (![brightness, contrast, saturation].every(Number.isFinite))
    throw new Error('Invalid color adjustments');

  const filters = [SQUARE_PIXELS];
  if (matrix) filters.unshift(`setparams=colorspace=${matrix}`);
  if (lutPath) filters.push(`lut3d=file='${escapeLutFilterPath(lutPath)}'`);
  if (brightness !== 0 || contrast !== 1)
    filters.push(
      EIGHT_BITS,
      `lutyuv=y=clip((val-128)*${contrast}+128+${Math.round(brightness * 255)}\\,0\\,255)`,
    );
  if (saturation !== 1) filters.push(`hue=s=${saturation}`);
  return [...filters, JPEG_COLORS].join(',');
}

/**
 * For a place between apostrophes. ffmpeg reads the text twice: first the chain, where nothing between apostrophes is
 * special but the apostrophe itself, and then each filter's options, where a backslash protects the next character.
 */
function escapeLutFilterPath(lutPath: string): string {
  const asOption = lutPath.replace(/[\\':]/g, '\\$&');
  return asOption.replaceAll("'", "'\\''");
}
