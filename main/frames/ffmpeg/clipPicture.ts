import { probeFile } from '../../metadata/index.ts';
import { profileForColors } from '../../pictures/index.ts';

/**
 * From this height on, players take a clip that doesn't name its colour matrix for BT.709. ffmpeg takes every such clip
 * for BT.601.
 */
const HD_HEIGHT = 720;

/** What ffprobe tells of a clip's picture. */
export interface ClipPicture {
  /** The clip's sound may go on for longer. Infinite when unknown. */
  endSec: number;
  /** The colour matrix that ffmpeg must be told; undefined where it finds the right one by itself. */
  matrix: 'bt709' | undefined;
  primaries?: string;
  transfer?: string;
  /** The colour profile for stills without a LUT, which would look pale without a profile. */
  profile: Uint8Array | null;
}

/** A clip that can't be probed counts as an ordinary one. */
export async function readClipPicture(clipPath: string, signal?: AbortSignal): Promise<ClipPicture> {
  const { streams = [] } = await probeFile(clipPath, signal).catch(() => ({ streams: [] }));
  const picture = streams.find(({ codec_type: type }) => type === 'video');
  const {
    start_time: start = 0,
    duration = Number.POSITIVE_INFINITY,
    color_space: matrix,
    color_transfer: transfer,
    color_primaries: primaries,
    height = 0,
  } = picture ?? {};
  return {
    endSec: Number(start) + Number(duration),
    matrix: !matrix && height >= HD_HEIGHT ? 'bt709' : undefined,
    primaries,
    transfer,
    profile: profileForColors(`${transfer} ${primaries}`),
  };
}
