// The picture that is judged, and whether it will do.
import { messageOf } from '../../common/base/errors.ts';
import { type CritiqueEligibility, MIN_PREVIEW_LONG_EDGE } from '../../common/services/photoReview.ts';
import { getJpegDimensions } from '../containers/index.ts';
import { getPreviewBuffer, resolveNormalizedPreview } from '../pictures/index.ts';
import { isLibraryPath, resolveVariantSourcePath } from '../store/index.ts';

/** The file behind a display path. */
function libraryFileOf(displayPath: string): string {
  const filePath = resolveVariantSourcePath(displayPath);
  if (!isLibraryPath(filePath)) throw new Error(`${filePath} is not in the library`);
  return filePath;
}

export async function previewOf(displayPath: string): Promise<Buffer | null> {
  return (await getPreviewBuffer(libraryFileOf(displayPath))).buffer;
}

/** The large preview as a JPEG, with the EXIF orientation that turns its pixels upright. */
export async function originalPictureOf(displayPath: string) {
  const { buffer, pixelsUpright, sourceOrientation } = await resolveNormalizedPreview(
    libraryFileOf(displayPath),
  );
  return buffer && { jpeg: buffer, orientation: pixelsUpright ? 1 : sourceOrientation };
}

/** Null for what is no JPEG. */
export function longEdgeOf(jpeg: Buffer): number | null {
  const size = getJpegDimensions(jpeg);
  return size && Math.max(size.w, size.h);
}

export async function checkEligibility(displayPath: string): Promise<CritiqueEligibility> {
  try {
    const preview = await previewOf(displayPath);
    if (!preview) return { eligible: false, reason: 'no-preview' };
    const longEdge = longEdgeOf(preview);
    if (longEdge === null) return { eligible: false, reason: 'unknown-dimensions' };
    if (longEdge < MIN_PREVIEW_LONG_EDGE) return { eligible: false, reason: 'too-small', longEdge };
    return { eligible: true, longEdge };
  } catch (error) {
    return withoutPreview({ eligible: false, reason: 'error' }, error);
  }
}

/** Logs why a file gave no preview, such as an ejected disk, and answers what stands in for it. */
export function withoutPreview<const Answer>(answer: Answer, error: unknown): Answer {
  console.warn('[photo-review] no preview:', messageOf(error));
  return answer;
}
