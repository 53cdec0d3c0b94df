// The RAW decoder of macOS, through a helper program that exists there only:
//
//   INPUT OUTPUT.kvr16 --options JSON     or     --probe INPUT
//
// The last line of its output is JSON: { raw16LinearInput, probe }.
import path from 'node:path';
import { isSupportedEditModeRawPath } from '../../../common/decoding/fileKinds.ts';
import type {
  AppleRawDecode,
  AppleRawDecodeOptions,
  AppleRawProbeResult,
  Raw16Decode,
} from '../../../common/decoding/rawDecoding.ts';
import { inTemporaryFolder, programPath, runHelper } from '../../programs/index.ts';
import { isWronglyBlank } from '../blankPicture.ts';
import { decodedFrom, type PlannedDecode } from '../decode.ts';
import type { Decoded } from '../decodeQueue.ts';
import { modificationTimeOf, readHelperOutput } from '../files.ts';
import { lastJsonLine } from '../jsonLines.ts';
import { readCameraMatch } from '../storedSettings.ts';
import { normalizeAppleRawAnswer, normalizeAppleRawOptions } from './records.ts';

const TIMEOUT_MS = 60_000;
/**
 * The caller gets this one text whether the helper failed, its output couldn't be parsed or the
 * picture is blank.
 */
const FAILED = 'Apple RAW decode failed';
/** Changing this tag makes all stored camera matches void. */
const VERSION_TAG = 'apple-raw-v1';

export const appleRawHelper = () => programPath('Kivoma-AppleRaw');

/**
 * Only prepares the decode: the queue calls `run` when its turn comes, or not at all if the cache
 * has the picture. `detailsOf` is called for each answer, so a camera match stored meanwhile shows
 * up with cached pixels too.
 */
export async function planAppleRawDecode(
  filePath: string,
  options?: AppleRawDecodeOptions,
): PlannedDecode<Omit<AppleRawDecode, keyof Raw16Decode>> {
  if (!isSupportedEditModeRawPath(filePath))
    return { ok: false, error: 'unsupported RAW extension for Apple RAW' };
  // Normalized before it becomes text, because the same text goes to the helper and into both
  // keys. A `detailAmount` of 7 becomes 3, and so shares a key with 3.
  const optionsJson = JSON.stringify(normalizeAppleRawOptions(options));
  const mtimeMs = await modificationTimeOf(filePath);
  // A modification time of 1234.6 gives "1235;{…};apple-raw-v1".
  const cameraMatchKey = `${Math.round(mtimeMs)};${optionsJson};${VERSION_TAG}`;
  return {
    ok: true,
    key: { filePath, mtimeMs, variant: `apple-raw:${optionsJson}` },
    run: (signal) => runDecoder(filePath, optionsJson, signal),
    detailsOf: ({ extras }) => ({
      ...normalizeAppleRawAnswer(extras),
      engine: 'apple-raw',
      cameraMatch: readCameraMatch(filePath, cameraMatchKey),
      cameraMatchKey,
    }),
  };
}

/**
 * The pixels come back through the target file, and the helper's remarks through its printed
 * output.
 */
function runDecoder(filePath: string, optionsJson: string, signal: AbortSignal): Promise<Decoded> {
  return inTemporaryFolder('kivo_appleraw_', async (folder) => {
    const target = path.join(folder, 'picture.kvr16');
    // An absolute path starts with a slash, so a file name that begins with a dash isn't taken for
    // an option.
    const args = [path.resolve(filePath), target, '--options', optionsJson];
    const run = await runHelper(appleRawHelper(), args, { timeoutMs: TIMEOUT_MS, signal });
    if (!run.ok) return failure(filePath, run.error);
    // The answer is kept with the image, so that `detailsOf` still has it when the picture comes
    // from the cache.
    const notes = { isHLG: false, extras: lastJsonLine(run.output) };
    const decoded = decodedFrom(await readHelperOutput(target), notes, FAILED);
    const isBlank = decoded.ok && (await isWronglyBlank(filePath, decoded.image));
    // A blank picture becomes a failure here, before the queue could write it to the cache.
    return isBlank ? failure(filePath, 'the picture is blank') : decoded;
  });
}

function failure(filePath: string, reason: string): Decoded {
  console.warn(`[apple-raw] ${filePath}: ${reason}`);
  return { ok: false, error: FAILED };
}

export async function probeAppleRaw(filePath: string): Promise<AppleRawProbeResult | null> {
  if (!isSupportedEditModeRawPath(filePath)) return null;
  const run = await runHelper(appleRawHelper(), ['--probe', path.resolve(filePath)], {
    timeoutMs: TIMEOUT_MS,
  });
  // A probe makes no picture, so it runs at once, outside the decode queue.
  const answer = run.ok ? lastJsonLine(run.output) : null;
  // Looks at the answer before it is normalized, because afterwards there is a probe in any case.
  return answer?.probe ? normalizeAppleRawAnswer(answer).appleRaw : null;
}
