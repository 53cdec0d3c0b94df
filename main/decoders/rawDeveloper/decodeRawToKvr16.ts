import path from 'node:path';
import { isDngPath } from '../../../common/decoding/fileKinds.ts';
import type { RawSettings } from '../../../common/decoding/rawSettings.ts';
import type { DeveloperFailure, DeveloperReport } from '../../../helpers/rawDeveloper/messages.ts';
import {
  helperScript,
  inTemporaryFolder,
  type ProgramRun,
  runHelper,
  runHelperScript,
} from '../../programs/index.ts';
import { isWronglyBlank } from '../blankPicture.ts';
import { decodedFrom } from '../decode.ts';
import type { Decoded } from '../decodeQueue.ts';
import { readHelperOutput } from '../files.ts';
import { lastJsonLine } from '../jsonLines.ts';
import { nativeDeveloperFor } from './builds.ts';

type DecodeMode = Pick<
  RawSettings,
  'librawBayerDemosaic' | 'librawXtransPasses' | 'librawFbddNr' | 'librawHighlightMode'
> & {
  /** The length that the long edge shall at least have: a smaller picture is there sooner. */
  longEdge?: number;
  /** Whether a picture of which parts are missing will do. */
  acceptsGaps?: boolean;
};

/** A native developer may leave out any of it, or send something else. */
type Answer = Partial<Record<keyof DeveloperReport | keyof DeveloperFailure, unknown>>;

const TIMEOUT_MS = 120_000;
const FAILED = 'raw-dev helper decode failed';

const FBDD_LEVELS = { off: 0, light: 1, full: 2 };
const HIGHLIGHT_MODES = { clip: 0, blend: 2, 'rebuild-3': 3, 'rebuild-5': 5, 'rebuild-7': 7, 'rebuild-9': 9 };

/** Develops a RAW file in a process of its own. The image's `extras` are the developer's report. */
export function decodeRawToKvr16(filePath: string, mode: DecodeMode, signal?: AbortSignal): Promise<Decoded> {
  return inTemporaryFolder('kivo_rawdev_', async (folder) => {
    const target = path.join(folder, 'picture.kvr16');
    const run = await runDeveloper(filePath, target, mode, signal);
    const answer: Answer = lastJsonLine(run.output) ?? {};
    if (!run.ok || answer.error) return failureOf(filePath, run, answer);
    if (answer.cameraWithoutMatrix)
      console.warn(
        `[raw-dev] no colour matrix for ${answer.cameraWithoutMatrix}: ${filePath} will look dull`,
      );

    if (answer.hasGaps && !mode.acceptsGaps) return damaged(filePath, 'sensor data is missing');

    const notes = { isHLG: false, extras: answer };
    const decoded = decodedFrom(
      await readHelperOutput(target),
      notes,
      'invalid KVR16RGB payload from raw-dev helper',
    );
    if (!decoded.ok) return decoded;
    return (await isWronglyBlank(filePath, decoded.image))
      ? damaged(filePath, 'the picture is blank')
      : decoded;
  });
}

function damaged(filePath: string, reason: string): Decoded {
  console.warn(`[raw-dev] ${filePath}: ${reason}`);
  return { ok: false, error: isDngPath(filePath) ? 'DNG_SDK_DECODE_FAILED' : 'RAW_DECODE_FAILED' };
}

function runDeveloper(
  source: string,
  target: string,
  mode: DecodeMode,
  signal?: AbortSignal,
): Promise<ProgramRun> {
  const args = [
    [path.resolve(source), target],
    ['--demosaic', mode.librawBayerDemosaic],
    ['--xtrans-passes', mode.librawXtransPasses],
    ['--fbdd', FBDD_LEVELS[mode.librawFbddNr]],
    ['--highlight', HIGHLIGHT_MODES[mode.librawHighlightMode]],
    mode.longEdge ? ['--long-edge', mode.longEdge] : [],
  ].flatMap((words) => words.map(String));
  const options = { timeoutMs: TIMEOUT_MS, signal };
  // Only our own raw developer makes small pictures.
  const native = mode.longEdge ? null : nativeDeveloperFor(source);
  return native
    ? runHelper(native, args, options)
    : runHelperScript(helperScript('rawDeveloper'), args, options);
}

/** The application's windows compare the whole text with the codes that they know, so the details go to the log. */
function failureOf(filePath: string, run: ProgramRun, { error, reason }: Answer): Decoded {
  const stopped = run.ok ? null : run;
  if (stopped?.reason !== 'cancelled')
    console.warn(`[raw-dev] ${filePath}: ${reason ?? error ?? stopped?.error}`);
  if (typeof error === 'string' && error !== '') return { ok: false, error };
  const isUnavailable = stopped?.reason === 'not-found' || stopped?.reason === 'not-started';
  return { ok: false, error: isUnavailable && isDngPath(filePath) ? 'DNG_SDK_UNAVAILABLE' : FAILED };
}
