// What the editor is told about a development besides its pixels.
import type { Rectangle } from '../../common/base/rectangle.ts';
import type { FullMetadata } from './libraw.ts';
import type { DeveloperReport } from './messages.ts';
import { mainPictureOf } from './packedDng/picture.ts';
import { isBayer, isXTrans } from './settings.ts';
import { turnedPart, turnedSize } from './turn.ts';

const [CROP_ORIGIN, CROP_SIZE] = [50719, 50720];

export function reportOf(
  file: Uint8Array,
  metadata: FullMetadata,
  isDng: boolean,
): Omit<DeveloperReport, 'hasGaps'> {
  const cfaPattern = cfaPatternOf(metadata);
  // We correct nothing, but the program that interpolated the colours of a file may have.
  const isSensorData = cfaPattern !== 'non-cfa';
  return {
    engine: isDng ? 'dng-sdk' : 'libraw',
    embeddedLensCorrectionStatus: isSensorData ? 'not_applied' : 'unknown',
    embeddedLensCorrectionApplied: isSensorData ? false : null,
    asShotKelvin: asShotKelvinOf(metadata),
    cameraCrop: cameraCropOf(metadata, isDng ? cropOfDng(file) : cropOfCamera(metadata)),
    cfaPattern,
    exposureSource: 'white-level',
    cameraWithoutMatrix: lacksMatrix(metadata) ? `${metadata.camera_make} ${metadata.camera_model}` : null,
  };
}

function cfaPatternOf(metadata: FullMetadata): DeveloperReport['cfaPattern'] {
  if (isXTrans(metadata)) return 'xtrans';
  if (isBayer(metadata)) return 'bayer';
  return metadata.filters === 0 ? 'non-cfa' : null;
}

function lacksMatrix({ colors, color_data: { rgb_cam, cmatrix } }: FullMetadata): boolean {
  const mixesColours = (matrix: number[][]) =>
    matrix.some((row, y) => row.some((value, x) => x !== y && value !== 0));
  return colors !== 1 && !mixesColours(rgb_cam) && !mixesColours(cmatrix);
}

/** Read from the file, since LibRaw doesn't tell of a crop that touches the upper or the left edge. */
function cropOfDng(file: Uint8Array): Rectangle | null {
  const picture = mainPictureOf(file);
  const [x = 0, y = 0] = picture?.numbersOf(CROP_ORIGIN) ?? [];
  const [w, h] = picture?.numbersOf(CROP_SIZE) ?? [];
  return w && h ? { x, y, w, h } : null;
}

function cropOfCamera({ raw_inset_crops, left_margin, top_margin }: FullMetadata): Rectangle | null {
  const inset = raw_inset_crops?.[0];
  return inset
    ? { x: inset.cleft - left_margin, y: inset.ctop - top_margin, w: inset.cwidth, h: inset.cheight }
    : null;
}

/** From pixels of the sensor to fractions of the upright picture. */
function cameraCropOf(metadata: FullMetadata, crop: Rectangle | null): Rectangle | null {
  if (!crop) return null;
  const sensor = turnedSize(metadata, metadata.flip);
  // A file without a crop has 65535 for its corner, which fails here too.
  if (crop.x < 0 || crop.y < 0 || crop.x + crop.w > sensor.width || crop.y + crop.h > sensor.height)
    return null;
  const { x, y, w, h } = turnedPart(crop, sensor, metadata.flip);
  return { x: x / metadata.width, y: y / metadata.height, w: w / metadata.width, h: h / metadata.height };
}

/** The colour that the camera's white balance makes neutral, as a temperature by McCamy's formula (1992). */
function asShotKelvinOf({ color_data: { cam_mul, cam_xyz, dng_color } }: FullMetadata): number | null {
  const matrices = [cam_xyz, dng_color[1]?.colormatrix, dng_color[0]?.colormatrix];
  const xyzToCamera = matrices.find((matrix) => matrix?.[0]?.[0]);
  const gains = cam_mul.slice(0, 3);
  if (!xyzToCamera || gains.some((gain) => !(gain > 0))) return null;

  // Cramer's rule. Its common divisor cancels out of the chromaticity.
  const [X = 0, Y = 0, Z = 0] = [0, 1, 2].map((unknown) =>
    determinant((row, column) =>
      column === unknown ? 1 / (gains[row] ?? 1) : (xyzToCamera[row]?.[column] ?? 0),
    ),
  );
  const n = (X / (X + Y + Z) - 0.332) / (0.1858 - Y / (X + Y + Z));
  const kelvin = Math.round(449 * n ** 3 + 3525 * n ** 2 + 6823.3 * n + 5520.33);
  return kelvin >= 1500 && kelvin <= 25_000 ? kelvin : null;
}

function determinant(at: (row: number, column: number) => number): number {
  const minor = (left: number, right: number) => at(1, left) * at(2, right) - at(1, right) * at(2, left);
  return at(0, 0) * minor(1, 2) - at(0, 1) * minor(0, 2) + at(0, 2) * minor(0, 1);
}
