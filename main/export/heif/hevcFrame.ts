// Has ffmpeg code a picture as one 10-bit HEVC frame.
import { readFile } from 'node:fs/promises';
import path from 'node:path';
import type { HeifSaveRequest } from '../../../common/export/exportFile.ts';
import { boxAt, bytesOf, contentOf, wholeOf } from '../../containers/index.ts';
import { getFFmpegPath, inTemporaryFolder, runHelper } from '../../programs/index.ts';

export type Rgb16Picture = Required<
  Pick<HeifSaveRequest, 'width' | 'height' | 'pixelData' | 'chromaSubsampling' | 'colorMode'>
>;

export interface HevcFrame {
  /** As coded, which may be more than the picture. */
  width: number;
  height: number;
  /** The content of an "hvcC" box. */
  configuration: Buffer;
  /** Units with their lengths before them. */
  data: Buffer;
}

/** By their numbers in ITU-T H.273: sRGB, and HLG in BT.2020. Both use the full range of their samples. */
export const COLOURS = {
  sdr: { primaries: 1, transfer: 13, matrix: 1, matrixName: 'bt709' },
  hlg: { primaries: 9, transfer: 18, matrix: 9, matrixName: 'bt2020' },
};

const TIMEOUT_MS = 60_000;
/** One coding block, which is the least that x265 takes. */
const MIN_SIDE = 64;

/** Subsampled colour needs even sides. */
const codedSide = (side: number) => Math.max(MIN_SIDE, side + (side % 2));

/** Chosen so that an ordinary photo at the highest quality stays just within its automatic byte budget. */
const rateFactorOf = (quality: number) => 8 + (1 - quality) * 52;

export function encodeHevcFrame(picture: Rgb16Picture, quality: number): Promise<HevcFrame> {
  const ffmpeg = getFFmpegPath();
  if (!ffmpeg) throw new Error('HEIF export needs ffmpeg, which is not installed');
  return inTemporaryFolder('kivo-heif-native-', async (folder) => {
    // In a movie file, ffmpeg hands the frame over in the very form that HEIF wants.
    const movie = path.join(folder, 'frame.mp4');
    const args = [...inputArguments(picture), ...encoderArguments(picture, quality), movie];
    const run = await runHelper(ffmpeg, args, { timeoutMs: TIMEOUT_MS, input: picture.pixelData });
    if (!run.ok) throw new Error(run.error);
    const size = { width: codedSide(picture.width), height: codedSide(picture.height) };
    return { ...size, ...frameOfMovie(await readFile(movie)) };
  });
}

function inputArguments({ width, height, chromaSubsampling, colorMode }: Rgb16Picture): string[] {
  const filters = [
    ...paddingFilters(width, height),
    `scale=out_color_matrix=${COLOURS[colorMode].matrixName}:out_range=full:flags=accurate_rnd+full_chroma_inp`,
    `format=yuv${chromaSubsampling === '420' ? '420' : '422'}p10le`,
  ];
  return [
    ...['-v', 'error', '-f', 'rawvideo', '-pix_fmt', 'rgb48le', '-s', `${width}x${height}`, '-i', 'pipe:0'],
    ...['-vf', filters.join(',')],
  ];
}

/** The last row and column are repeated: black beside them would bleed into their colour. */
function paddingFilters(width: number, height: number): string[] {
  const [right, bottom] = [codedSide(width) - width, codedSide(height) - height];
  if (right + bottom === 0) return [];
  return [
    'format=gbrp16le',
    // A border may be half of the frame at most, so the frame grows on both sides for the moment.
    `pad=iw+${2 * right}:ih+${2 * bottom}:${right}:${bottom}`,
    `fillborders=right=${right}:bottom=${bottom}:mode=smear`,
    `crop=${width + right}:${height + bottom}:${right}:${bottom}`,
  ];
}

function encoderArguments({ colorMode }: Rgb16Picture, quality: number): string[] {
  const { primaries, transfer, matrix } = COLOURS[colorMode];
  return [
    ...['-frames:v', '1', '-c:v', 'libx265', '-preset', 'fast', '-crf', rateFactorOf(quality).toFixed(2)],
    // Beyond 35 megapixels, a frame is larger than any level of HEVC allows.
    ...['-x265-params', 'log-level=error:info=0:allow-non-conformance=1'],
    ...['-color_primaries', `${primaries}`, '-color_trc', `${transfer}`, '-colorspace', `${matrix}`],
    ...['-color_range', 'pc', '-tag:v', 'hvc1'],
  ];
}

/**
 * The bytes from the start of the list of sample descriptions to the boxes in the first description: two headers and
 * the picture's fields.
 */
const DESCRIPTION_FIELD_BYTES = 8 + 8 + 78;

function frameOfMovie(movie: Buffer): Pick<HevcFrame, 'configuration' | 'data'> {
  const bytes = bytesOf(movie);
  const list = boxAt(bytes, wholeOf(bytes), 'moov', 'trak', 'mdia', 'minf', 'stbl', 'stsd');
  const boxes = list && {
    offset: list.offset + DESCRIPTION_FIELD_BYTES,
    length: list.length - DESCRIPTION_FIELD_BYTES,
  };
  const configuration = boxes && contentOf(bytes, boxAt(bytes, boxes, 'hvcC'));
  const data = contentOf(bytes, boxAt(bytes, wholeOf(bytes), 'mdat'));
  if (!configuration || !data?.length) throw new Error('ffmpeg wrote no HEVC frame');
  return { configuration, data };
}
