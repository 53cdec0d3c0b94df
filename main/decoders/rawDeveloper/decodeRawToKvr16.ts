import path from 'node:path';
import { messageOf } from '../../../common/base/errors.ts';
import { isDngPath } from '../../../common/decoding/fileKinds.ts';
import type { RawSettings } from '../../../common/decoding/rawSettings.ts';
import type {
  DeveloperAnswer,
  DeveloperFailure,
  DeveloperReport,
  DevelopOrder,
} from '../../../helpers/rawDeveloper/messages.ts';
import {
  HelperPool,
  helperScript,
  inTemporaryFolder,
  type ProgramOptions,
  runHelper,
} from '../../programs/index.ts';
import { readDisplayMemoryBudgetProfile } from '../../store/index.ts';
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

const developers = new HelperPool<DevelopOrder, DeveloperAnswer>(helperScript('rawDeveloper'), {
  // The decode queue knows how many may work side by side.
  size: Infinity,
  // While pictures follow one another, each is developed in the memory of the last. That takes half the time.
  idleMs: 3000,
  mostIdle: 1,
  // After a failure, some of its threads may still be at work.
  endsAfter: (answer) => 'reason' in answer || answer.memoryBytes > mostIdleBytes(),
});

const mostIdleBytes = () => (readDisplayMemoryBudgetProfile().memoryCeilingMb / 2) * 2 ** 20;

const FBDD_LEVELS = { off: 0, light: 1, full: 2 };
const HIGHLIGHT_MODES = { clip: 0, blend: 2, 'rebuild-3': 3, 'rebuild-5': 5, 'rebuild-7': 7, 'rebuild-9': 9 };

/** Develops a RAW file in a process of its own. The image's `extras` are the developer's report. */
export function decodeRawToKvr16(filePath: string, mode: DecodeMode, signal?: AbortSignal): Promise<Decoded> {
  return inTemporaryFolder('kivo_rawdev_', async (folder) => {
    const target = path.join(folder, 'picture.kvr16');
    const answer = await develop(orderFor(filePath, target, mode), signal);
    if (answer.error || answer.reason) return failureOf(filePath, answer, signal);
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

/** The application's windows compare the whole text with the codes that they know, so the details go to the log. */
function failureOf(filePath: string, { error, reason }: Answer, signal?: AbortSignal): Decoded {
  if (!signal?.aborted) console.warn(`[raw-dev] ${filePath}: ${reason ?? error}`);
  return { ok: false, error: error && typeof error === 'string' ? error : FAILED };
}

function damaged(filePath: string, reason: string): Decoded {
  console.warn(`[raw-dev] ${filePath}: ${reason}`);
  return { ok: false, error: isDngPath(filePath) ? 'DNG_SDK_DECODE_FAILED' : 'RAW_DECODE_FAILED' };
}

function orderFor(source: string, target: string, mode: DecodeMode): DevelopOrder {
  return {
    source: path.resolve(source),
    target,
    demosaic: mode.librawBayerDemosaic,
    xtransPasses: mode.librawXtransPasses,
    fbdd: FBDD_LEVELS[mode.librawFbddNr],
    highlight: HIGHLIGHT_MODES[mode.librawHighlightMode],
    longEdge: mode.longEdge,
  };
}

/** Never rejects. */
async function develop(order: DevelopOrder, signal?: AbortSignal): Promise<Answer> {
  const options = { timeoutMs: TIMEOUT_MS, signal };
  // Only our own raw developer makes small pictures.
  const native = order.longEdge ? null : nativeDeveloperFor(order.source);
  return native
    ? runNative(native, order, options)
    : developers.ask(order, options).catch((error) => ({ reason: messageOf(error) }));
}

/** The last line of its output is a `DeveloperReport`, or has an error's code. */
async function runNative(program: string, order: DevelopOrder, options: ProgramOptions): Promise<Answer> {
  const args = [
    [order.source, order.target],
    ['--demosaic', order.demosaic],
    ['--xtrans-passes', order.xtransPasses],
    ['--fbdd', order.fbdd],
    ['--highlight', order.highlight],
  ].flatMap((words) => words.map(String));
  const run = await runHelper(program, args, options);
  const answer: Answer = lastJsonLine(run.output) ?? {};
  if (run.ok || answer.error) return answer;
  const isUnavailable = run.reason === 'not-found' || run.reason === 'not-started';
  const error = isUnavailable && isDngPath(order.source) ? 'DNG_SDK_UNAVAILABLE' : undefined;
  return { error, reason: run.error };
}
