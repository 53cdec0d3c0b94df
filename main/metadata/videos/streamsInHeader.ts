import { inspectFile, type Movie, readMovie } from '../../containers/index.ts';
import type { FfprobeAnswer } from './probeFile.ts';

/** The little that the header of a clip holds, in ffprobe's format, for clips that ffprobe can't read. */
export async function streamsInHeader(filePath: string): Promise<FfprobeAnswer | null> {
  const movie = await inspectFile(filePath, readMovie);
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
      tags: movie.createdAt ? { creation_time: new Date(movie.createdAt).toISOString() } : {},
    },
  };
}

const largestTrack = ({ tracks }: Movie) =>
  tracks.filter(({ kind }) => kind === 'vide').toSorted((a, b) => b.width - a.width)[0];
