import { writeFile } from 'node:fs/promises';
import path from 'node:path';
import type { Outcome } from '../../common/base/outcome.ts';
import { iccProfiles } from '../../common/color/iccProfile.ts';
import {
  type EmbeddedPreview,
  findEmbeddedPreviews,
  getJpegDimensions,
  withCameraFile,
} from '../containers/index.ts';
import { decodeHeif } from '../decoders/index.ts';
import { inTemporaryFolder } from '../programs/index.ts';
import { isInAdobeRgb } from './adobeRgb.ts';
import { dataUrlOf } from './dataUrl.ts';
import { withColourProfile, withOrientation } from './jpegSettings.ts';
import { inPictureLine } from './readPicture.ts';
import type { SourcePicture } from './sourcePicture.ts';
import { FIRST_QUARTER_TURN, verifyOutputUpright } from './uprightness.ts';
import { videoFrame } from './videoFrames.ts';

/** Some files hold a stand-in of a few pixels where others have their preview. */
const MIN_LONG_EDGE = 120;

/** The smallest preview that is large enough, or the largest. */
export async function embeddedPicture(
  filePath: string,
  longEdge: number,
  isDocument = false,
): Promise<Outcome<SourcePicture>> {
  const found = await inPictureLine(filePath, () =>
    withCameraFile(filePath, async (file) => {
      const { previews, orientation, isAdobeRgb } = await file.inspect((bytes) => ({
        ...findEmbeddedPreviews(bytes, isDocument),
        isAdobeRgb: isInAdobeRgb(bytes),
      }));
      const preview = previews.findLast((each) => longEdgeOf(each) >= longEdge) ?? previews[0];
      if (!preview || longEdgeOf(preview) < MIN_LONG_EDGE) return null;
      const data = await file.read(preview);
      return data && { data, format: preview.format, orientation, isAdobeRgb };
    }),
  );
  if (!found) return { ok: false, error: 'The file holds no preview that could be shown' };

  const { data, format, orientation, isAdobeRgb } = found;
  if (format !== 'jpeg') return decoded(data, format, orientation, longEdge);
  const image = isAdobeRgb ? withColourProfile(data, iccProfiles.adobeRgb()) : data;
  return { ok: true, image, orientation, isUpright: isUpright(image, orientation) };
}

/** The camera's largest JPEG as a data URL. It is shown upright, like the decode that is compared with it. */
export async function cameraJpegOf(filePath: string): Promise<string | null> {
  const picture = await embeddedPicture(filePath, Number.POSITIVE_INFINITY);
  if (!picture.ok || typeof picture.image === 'string' || !getJpegDimensions(picture.image)) return null;
  return dataUrlOf(withOrientation(picture.image, picture.isUpright ? 1 : picture.orientation));
}

const longEdgeOf = ({ width, height }: EmbeddedPreview) => Math.max(width, height);

/** Cameras store previews the way the sensor saw them. A few, and converters, turn them. */
function isUpright(jpeg: Buffer, orientation: number): boolean {
  return orientation < FIRST_QUARTER_TURN ? orientation === 1 : verifyOutputUpright(jpeg, orientation, false);
}

/** HLG captures hold a picture that needs a decoder, which reads files only. */
function decoded(
  data: Buffer,
  format: 'hevc' | 'heif',
  orientation: number,
  longEdge: number,
): Promise<Outcome<SourcePicture>> {
  return inTemporaryFolder('vexa_thumb_', async (folder) => {
    const file = path.join(folder, `preview.${format}`);
    await writeFile(file, data);
    if (format === 'heif') {
      const picture = await decodeHeif(file, { longEdge });
      if (!picture.ok) return picture;
      const isUpright = orientation === 1 || picture.appliedOrientation === orientation;
      return { ok: true, image: picture.tiff, orientation, isUpright };
    }
    const frame = await videoFrame(file, 0, longEdge);
    return frame.ok ? { ok: true, image: frame.jpeg, orientation, isUpright: orientation === 1 } : frame;
  });
}
