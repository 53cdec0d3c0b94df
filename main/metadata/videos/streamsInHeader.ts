import {
  type Bytes,
  boxAt,
  contentOf,
  inspectFile,
  type Movie,
  readMovie,
  wholeOf,
} from '../../containers/index.ts';
import type { FfprobeAnswer, Tags } from './probeFile.ts';

/** The little that the header of a clip holds, in ffprobe's format, for clips that ffprobe can't read. */
export const streamsInHeader = (filePath: string): Promise<FfprobeAnswer | null> =>
  inspectFile(filePath, streamsIn);

function streamsIn(bytes: Bytes): FfprobeAnswer | null {
  const movie = readMovie(bytes);
  const pictures = movie && largestTrack(movie);
  if (!pictures) return null;
  const { codec, width, height, sampleCount, durationSeconds } = pictures;
  return {
    streams: [
      {
        codec_type: 'video',
        codec_tag_string: codec,
        width,
        height,
        nb_frames: String(sampleCount),
        avg_frame_rate: `${sampleCount}/${durationSeconds}`,
      },
    ],
    format: {
      duration: String(movie.durationSeconds),
      tags: tagsIn(bytes, movie),
    },
  };
}

function tagsIn(bytes: Bytes, { createdAt }: Movie): Tags {
  const names = contentOf(bytes, boxAt(bytes, wholeOf(bytes), 'moov', 'meta'));
  return {
    creation_time: createdAt ? new Date(createdAt).toISOString() : undefined,
    // Nobody asks which version it is, only whether an Android phone has made the clip.
    'com.android.version': names?.includes('com.android.version') ? 'unknown' : undefined,
  };
}

const largestTrack = ({ tracks }: Movie) =>
  tracks.filter(({ kind }) => kind === 'vide').toSorted((a, b) => b.width - a.width)[0];
