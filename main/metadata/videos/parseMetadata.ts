import { formatBytes } from '../../../common/base/formatBytes.ts';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import type { FfprobeAnswer, FfprobeStream, Tags } from './probeFile.ts';

/** The record of a clip, from what ffprobe reports. */
export function parseMetadata(
  { streams = [], format = {} }: FfprobeAnswer,
  fileName: string,
  filePath: string,
  fileSize: number,
): FileMetadata {
  // A cover picture counts as a video stream, too.
  const video = streams.find((each) => each.codec_type === 'video' && !each.disposition?.attached_pic);
  const durationSeconds = Number(format.duration ?? video?.duration) || 0;
  return {
    fileName,
    filePath,
    fileSize,
    fileSizeFormatted: formatBytes(fileSize),

    codec: (video && codecOf(video)) ?? 'Unknown',
    resolution: video?.width && video.height ? `${video.width}x${video.height}` : 'Unknown',
    fps: frameRate(video?.avg_frame_rate) ?? frameRate(video?.r_frame_rate) ?? 'Unknown',
    duration: clockOf(durationSeconds),
    durationSeconds,
    frameCount: video?.nb_frames ?? null,
    bitRate: bitRate(Number(format.bit_rate)),
    encoder: video?.tags?.encoder ?? format.tags?.encoder ?? null,
    bitsPerSample: video?.bits_per_raw_sample ?? null,
    colorSpace: video?.color_space ?? null,
    colorTransfer: video?.color_transfer ?? null,
    colorPrimaries: video?.color_primaries ?? null,
    ...describeSound(streams.find((each) => each.codec_type === 'audio')),
    ...describeCamera({ ...video?.tags, ...format.tags }),
  };
}

const describeSound = (stream: FfprobeStream | undefined): FileMetadata => ({
  audioCodec: stream?.codec_name ?? null,
  audioSampleRate: stream?.sample_rate ?? null,
  audioChannels: stream?.channels ?? null,
});

/** What phones and some cameras add. */
function describeCamera(tags: Tags): FileMetadata {
  return {
    // The first is the time at the camera, the second that of Greenwich.
    creationTime: withColon(tags['com.apple.quicktime.creationdate']) ?? tags.creation_time ?? null,
    cameraMake: tags['com.apple.quicktime.make'] ?? tags['com.android.manufacturer'] ?? tags.make ?? null,
    cameraModel: tags['com.apple.quicktime.model'] ?? tags['com.android.model'] ?? tags.model ?? null,
    firmware: tags['com.apple.quicktime.software'] ?? null,
    ...positionIn(tags['com.apple.quicktime.location.ISO6709'] ?? tags.location),
  };
}

/** The tag names the variant, such as "apcn". Containers without such tags have a row of zeros. */
function codecOf({ codec_tag_string: tag, codec_name: name }: FfprobeStream): string | undefined {
  return tag && !tag.startsWith('[') ? tag : name;
}

/** From a fraction: "30000/1001" gives "29.97003". */
function frameRate(fraction = ''): string | null {
  const [frames = 0, seconds = 1] = fraction.split('/').map(Number);
  const rate = frames / seconds;
  return rate > 0 && Number.isFinite(rate) ? String(Number(rate.toFixed(6))) : null;
}

/** "1:02:07", "0:04". */
function clockOf(duration: number): string | null {
  if (duration <= 0) return null;
  const total = Math.round(duration);
  const twoDigits = (value: number) => String(Math.floor(value) % 60).padStart(2, '0');
  const minutes =
    total < 3600 ? Math.floor(total / 60) : `${Math.floor(total / 3600)}:${twoDigits(total / 60)}`;
  return `${minutes}:${twoDigits(total)}`;
}

const bitRate = (bitsPerSecond: number) =>
  bitsPerSecond > 0 ? `${(bitsPerSecond / 1_000_000).toFixed(1)} Mbps` : null;

/** Some write the zone as "+0900", which not every reader of times takes. */
const withColon = (time: string | undefined) => time?.replace(/([+-]\d\d)(\d\d)$/, '$1:$2');

/** From degrees as "+32.0929+034.8620+028.516/" or "+47.5383-2.8919/". Phones that don't know where they are write zeros. */
function positionIn(location = ''): Pick<FileMetadata, 'latitude' | 'longitude'> {
  const [, north, east] = /^([+-]\d{1,2}(?:\.\d+)?)([+-]\d{1,3}(?:\.\d+)?)/.exec(location) ?? [];
  const [latitude, longitude] = [Number(north), Number(east)];
  return latitude || longitude ? { latitude, longitude } : { latitude: null, longitude: null };
}
