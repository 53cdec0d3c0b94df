import { stat } from 'node:fs/promises';
import path from 'node:path';
import type { Outcome } from '../../../common/base/outcome.ts';
import { getCurrentMainMessages } from '../../i18n/index.ts';
import { getFFmpegPath, type ProgramFailure, runHelper } from '../../programs/index.ts';

const EXTRACT_TIMEOUT_MS = 30_000;
const ERROR_TAIL_LENGTH = 500;
/** On ffmpeg's scale, where 2 is the best in use. */
const JPEG_QUALITY = '2';
/**
 * A frame rate is known as "29.97" or "23.976", which is a millionth too low. So a time that was counted in frames is
 * as much too late.
 */
const TIME_ERROR = 2e-6;

interface FrameRun {
  clipPath: string;
  timeSec: number;
  filterChain: string;
  /** ffmpeg runs in its folder, replaces what lies there, and reads a percent sign in it as a pattern. */
  outputPath: string;
  /** For decoding; as many as ffmpeg likes when missing. */
  threads?: number;
  signal: AbortSignal;
}

/** Writes one frame as a JPEG file. Never rejects. */
export async function extractSingleFrame(frame: FrameRun): Promise<Outcome> {
  const { clipPath, timeSec, filterChain, outputPath, threads, signal } = frame;
  const run = await runHelper(
    getFFmpegPath(),
    [
      // By the clock that players go by: not every clip begins at 0.
      ...['-y', '-ss', (timeSec * (1 - TIME_ERROR)).toFixed(6), '-seek_timestamp', '1'],
      // What ffmpeg says of itself would fill the error message.
      ...['-hide_banner', '-nostats'],
      ...(threads ? ['-threads', String(threads)] : []),
      ...['-i', path.resolve(clipPath), '-map', '0:v:0', '-an', '-vframes', '1'],
      // With several threads, the encoder waits for further frames before it writes the first.
      ...['-vf', filterChain, '-q:v', JPEG_QUALITY, '-threads', '1', outputPath],
    ],
    // On Windows, ffmpeg finds no LUT by a path with letters such as "é", as many users have in theirs.
    { timeoutMs: EXTRACT_TIMEOUT_MS, signal, cwd: path.dirname(outputPath) },
  );
  if (!run.ok) return { ok: false, error: textOf(run, clipPath) };

  // Behind the last picture of a clip, ffmpeg writes nothing and calls that a success.
  const written = await stat(outputPath).catch(() => null);
  return written?.size ? { ok: true } : { ok: false, error: getCurrentMainMessages().ffmpeg.noPicture };
}

function textOf({ reason, error, exitCode }: ProgramFailure, clipPath: string): string {
  const texts = getCurrentMainMessages().ffmpeg;
  if (reason === 'timeout') return texts.timedOut({ seconds: EXTRACT_TIMEOUT_MS / 1000, filePath: clipPath });
  if (reason === 'not-found' || reason === 'not-started') return texts.spawnFailed({ detail: error });
  // A file with sound alone.
  if (error.includes('matches no streams')) return texts.noPicture;
  if (/Parsed_lut3d|'lut3d'/.test(error)) return texts.lutUnreadable;
  if (/Invalid data found|after EOF/.test(error)) return texts.clipUnreadable;
  return texts.exited({ code: exitCode ?? '?', detail: error.slice(-ERROR_TAIL_LENGTH) });
}
