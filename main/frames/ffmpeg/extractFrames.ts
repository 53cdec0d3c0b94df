import { readFile, rm } from 'node:fs/promises';
import { availableParallelism } from 'node:os';
import path from 'node:path';
import { Semaphore } from 'es-toolkit';
import { hasErrorCode } from '../../../common/base/errors.ts';
import type {
  FfmpegFrameRecord,
  FrameExtractRequest,
  FrameExtractResult,
  FramePosition,
} from '../../../common/video/frameExtraction.ts';
import { calculateVideoFramePositions, numberOfShownFrame } from '../../../common/video/framePositions.ts';
import { batchInjectExif } from '../../export/index.ts';
import { exists, onItsDisk, openOutputFolder, writeWhole } from '../../files/index.ts';
import { getCurrentMainMessages } from '../../i18n/index.ts';
import { withColourProfile } from '../../pictures/index.ts';
import { inTemporaryFolder } from '../../programs/index.ts';
import { type ClipPicture, readClipPicture } from './clipPicture.ts';
import { copyLut } from './copyLut.ts';
import { buildFilterChain } from './filterChain.ts';
import { extractSingleFrame, type FrameRun } from './singleFrame.ts';

/** Each run holds several decoded pictures in memory, which for 8K footage is much. */
const RUNS_AT_ONCE = Math.min(availableParallelism(), 8);
/** How far runs may get ahead of a slow frame, or of a slow output folder. */
const FRAMES_AHEAD = 4 * RUNS_AT_ONCE;

type Report = (text: string) => void;

/** Writes the wanted frames as JPEG stills with the clip's camera data. No file that is there is replaced. */
export async function ffmpegExtractFrames(
  request: FrameExtractRequest,
  report: Report,
): Promise<FrameExtractResult> {
  const { clipPath, lutPath, outputDir, videoMeta, fps } = request;
  const { ffmpeg: texts, frameExtract: steps } = getCurrentMainMessages();
  report(steps.ffmpegExporting);
  if (!(await exists(clipPath)))
    return { success: false, error: texts.inputNotFound({ filePath: clipPath }) };
  if (lutPath && !(await exists(lutPath)))
    return { success: false, error: texts.lutNotFound({ filePath: lutPath }) };
  const picture = await readClipPicture(clipPath);
  const positions = wantedPositions(request, picture.endSec);
  if (positions.length === 0) return { success: false, error: texts.noFrames };

  await openOutputFolder(outputDir);
  const { frames, error } = await inTemporaryFolder('kivo-frames-', (folder) =>
    writeFrames(request, picture, positions, folder, report),
  );
  const written = {
    frames,
    outputFiles: frames.map((frame) => frame.imagePath),
    totalFrames: positions.length,
  };
  if (error) return { success: false, error, ...written };
  report(texts.complete);
  if (!videoMeta) return { success: true, ...written };

  report(steps.addingExif);
  const exifInjected = await batchInjectExif(frames, clipPath, { ...videoMeta, fps }, (completed, total) =>
    report(steps.addingExifProgress({ completed, total })),
  );
  return { success: true, ...written, exifInjected };
}

/** The positions of the wanted frames: none behind the last frame, however long the clip's sound is. */
function wantedPositions(request: FrameExtractRequest, endSec: number): FramePosition[] {
  const { frame, fps, durationSec } = request;
  if (!frame) return calculateVideoFramePositions({ ...request, durationSec: Math.min(durationSec, endSec) });
  const lastFrame = numberOfShownFrame(endSec, { fps, durationSec: endSec });
  return [{ ...frame, frameNumber: Math.min(frame.frameNumber, lastFrame) }];
}

/** Several frames are taken at a time, but they reach the output folder in order, up to the first that fails. */
async function writeFrames(
  request: FrameExtractRequest,
  { matrix, profile, endSec }: ClipPicture,
  positions: readonly FramePosition[],
  temporaryFolder: string,
  report: Report,
): Promise<{ frames: FfmpegFrameRecord[]; error?: string }> {
  const { clipPath, lutPath, colorAdjustments, outputDir, fps } = request;
  const texts = getCurrentMainMessages().ffmpeg;
  const lutName = lutPath ? await copyLut(lutPath, temporaryFolder) : undefined;
  if (lutName === null) return { frames: [], error: texts.lutUnreadable };
  const filterChain = buildFilterChain(lutName, colorAdjustments, matrix);

  const stop = new AbortController();
  const take = frameTaker({ clipPath, endSec, filterChain, signal: stop.signal }, positions.length);
  const start = (position: FramePosition) => {
    const outputPath = path.join(temporaryFolder, `${position.frameNumber}.jpg`);
    return { position, outputPath, outcome: take(position.timeSec, outputPath) };
  };

  const frames: FfmpegFrameRecord[] = [];
  const runs = positions.slice(0, FRAMES_AHEAD).map(start);
  try {
    for (const { position, outputPath, outcome } of runs) {
      const fileName = buildFrameName(position.frameNumber / fps, fps, 'jpg');
      report(`${texts.exportingJpeg({ fileName })} ${frames.length + 1}/${positions.length}`);
      const taken = await outcome;
      if (!taken.ok) {
        const timeSeconds = position.timeSec.toFixed(2);
        return { frames, error: texts.extractFailed({ timeSeconds, detail: taken.error }) };
      }
      const next = positions[runs.length];
      if (next) runs.push(start(next));
      frames.push({
        ...position,
        imagePath: await moveToFreeName(outputPath, path.join(outputDir, fileName), lutName ? null : profile),
      });
    }
    return { frames };
  } finally {
    stop.abort();
    await Promise.all(runs.map(({ outcome }) => outcome));
  }
}

/**
 * Answers a function that takes one frame. Its runs wait for their turn and share the cores: if each used all of them,
 * they would take half as long again.
 */
function frameTaker(source: Omit<FrameRun, 'timeSec' | 'outputPath' | 'threads'>, count: number) {
  const threads = count > 1 ? Math.floor(availableParallelism() / Math.min(count, RUNS_AT_ONCE)) : undefined;
  const turns = new Semaphore(RUNS_AT_ONCE);
  return async (timeSec: number, outputPath: string) => {
    await turns.acquire();
    return extractSingleFrame({ ...source, timeSec, outputPath, threads }).finally(() => turns.release());
  };
}

/** "frame_01m05s15f.jpg": minutes, seconds, and the frame within the second. */
export function buildFrameName(timeSec: number, fps: number, extension: string): string {
  const [minutes, seconds, frame] = [
    Math.floor(timeSec / 60),
    Math.floor(timeSec % 60),
    Math.round((timeSec % 1) * fps),
  ].map((value) => String(value).padStart(2, '0'));
  return `frame_${minutes}m${seconds}s${frame}f.${extension}`;
}

/** The name says nothing of the clip, so another clip's still may have it. Then this one gets "_2", "_3" and so on. */
async function moveToFreeName(from: string, wanted: string, profile: Uint8Array | null): Promise<string> {
  const taken = await readFile(from);
  const jpeg = profile ? withColourProfile(taken, profile) : taken;
  await rm(from);
  const { dir, name, ext } = path.parse(wanted);
  for (let number = 1; ; number++) {
    const target = number === 1 ? wanted : path.join(dir, `${name}_${number}${ext}`);
    if (await exists(target)) continue;
    try {
      await onItsDisk(dir, () => writeWhole(target, jpeg, { mayReplace: false }));
      return target;
    } catch (error) {
      if (!hasErrorCode(error, 'EEXIST')) throw error;
    }
  }
}
