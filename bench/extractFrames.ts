/*
 * Times ffmpegExtractFrames against a plain loop that starts ffmpeg once for each still, on the
 * same clip with the same sampling. Both work in one temporary folder, where the clip is written
 * before either clock starts. That folder also becomes the user-data folder before the library is
 * opened.
 */
import { execFileSync } from 'node:child_process';
import path from 'node:path';
import { calculateVideoFramePositions } from '../common/video/framePositions.ts';
import { ffmpegExtractFrames } from '../main/frames/ffmpeg/extractFrames.ts';
import { buildFilterChain } from '../main/frames/ffmpeg/filterChain.ts';
import { inTemporaryFolder } from '../main/programs/index.ts';
import { closeLibrary, openLibrary } from '../main/store/index.ts';
import { setUserDataFolder } from '../main/userDataFolder.ts';
import { type Figures, secondsOf } from './figure.ts';

/**
 * At 30 fps a step of 0.7 s is 21 frames, while key frames are 15 apart, so the stills can't all
 * fall on key frames.
 */
const SAMPLING = { ranges: [], intervalSec: 0.7, fps: 30, durationSec: 30 };

const ffmpeg = (...args: string[]) => execFileSync('ffmpeg', ['-v', 'error', '-y', ...args]);

/** Full HD in H.264, with a key frame every half second as cameras write it. */
function writeClip(clipPath: string): void {
  const picture = `testsrc2=s=1920x1080:r=${SAMPLING.fps}:d=${SAMPLING.durationSec}`;
  const encoding = ['-preset', 'veryfast', '-b:v', '30M', '-g', '15', '-colorspace', 'bt709'];
  ffmpeg('-f', 'lavfi', '-i', picture, ...encoding, clipPath);
}

async function timeFrames(outputDir: string) {
  const clipPath = path.join(outputDir, 'clip.mp4');
  writeClip(clipPath);
  const reference = await secondsOf(() => {
    for (const { timeSec, frameNumber } of calculateVideoFramePositions(SAMPLING)) {
      const still = path.join(outputDir, `${frameNumber}.jpg`);
      const output = ['-an', '-vframes', '1', '-vf', buildFilterChain(undefined), '-q:v', '2', still];
      ffmpeg('-ss', timeSec.toFixed(6), '-i', clipPath, ...output);
    }
  });
  const value = await secondsOf(async () => {
    const videoMeta = { creationTime: '2024-05-06T10:00:00Z' };
    const { error } = await ffmpegExtractFrames(
      { ...SAMPLING, mode: 'manual', clipPath, outputDir, videoMeta },
      () => {},
    );
    // A failure comes back as a value. Unless it is thrown here, a run that stopped early would
    // count as a fast one.
    if (error) throw new Error(error);
  });
  return { value, reference };
}

export const figures = {
  extractFrames: {
    name: 'Stills from a clip, with their Exif data',
    against: 'one ffmpeg run after another',
    atMost: 0.33,
    measure: () =>
      inTemporaryFolder('kivoma-bench-', (folder) => {
        setUserDataFolder(folder);
        openLibrary();
        // Closing hangs on the promise, since the extraction still runs when timeFrames returns.
        return timeFrames(folder).finally(closeLibrary);
      }),
  },
} satisfies Figures;
