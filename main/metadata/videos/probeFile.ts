import { getFFprobePath, runHelper } from '../../programs/index.ts';

/** What ffprobe reports; it leaves out what it doesn't know. */
export interface FfprobeAnswer {
  streams?: FfprobeStream[];
  format?: { duration?: string; bit_rate?: string; tags?: Tags };
}

export interface FfprobeStream {
  codec_type?: string;
  codec_name?: string;
  codec_tag_string?: string;
  width?: number;
  height?: number;
  avg_frame_rate?: string;
  r_frame_rate?: string;
  nb_frames?: string;
  start_time?: string;
  duration?: string;
  bits_per_raw_sample?: string;
  pix_fmt?: string;
  color_space?: string;
  color_transfer?: string;
  color_primaries?: string;
  sample_rate?: string;
  channels?: number;
  disposition?: { attached_pic?: number };
  side_data_list?: { rotation?: number }[];
  tags?: Tags;
}

export type Tags = Record<string, string | undefined>;

/** Rejects when ffprobe is missing, fails, or takes too long. */
export async function probeFile(filePath: string, signal?: AbortSignal): Promise<FfprobeAnswer> {
  const args = ['-v', 'quiet', '-print_format', 'json', '-show_format', '-show_streams', filePath];
  const run = await runHelper(getFFprobePath(), args, { timeoutMs: 30_000, signal });
  if (!run.ok) throw new Error(`ffprobe could not read ${filePath}: ${run.error}`);
  return JSON.parse(run.output.toString());
}
