import { withTimeLimit } from '../../common/base/withTimeLimit.ts';
import type { TransferItem } from '../../common/organize/transfer.ts';
import { inspectFile, withCameraFile } from '../containers/index.ts';
import { readCaptureTimeFromExif, readCaptureTimeFromPrefix } from './captureTime.ts';

/** Holds the date of most files. For the others, the reader fetches what it lacks. */
const FIRST_READ_BYTES = 32 * 1024;
const CAPTURE_TIME_FAST_PREFIX_BYTES = 512 * 1024;
const CAPTURE_TIME_EXTENDED_PREFIX_BYTES = 4 * 1024 * 1024;
const CAPTURE_TIME_READ_TIMEOUT_MS = 3000;

export interface Month {
  /** "2024/05" */
  yyyymm: string;
  source: TransferItem['dateSource'];
}

/** The month under which a still is filed. Never fails: without a capture time, the file's own time counts. */
export async function deriveYyyymm(sourcePath: string, mtimeMs: number): Promise<Month> {
  const captureTime = await readStillCaptureTime(sourcePath).catch((error) => {
    console.warn(`[transfer] no capture time was read from ${sourcePath}:`, error);
    return null;
  });
  return pickYyyyMm(captureTime, mtimeMs);
}

/** A capture time counts as it is written, whatever its zone. */
function pickYyyyMm(captureTime: string | null, mtimeMs: number): Month {
  const written = captureTime?.match(/^(\d{4})-(\d{2})-\d{2}/);
  if (written) return { yyyymm: `${written[1]}/${written[2]}`, source: 'exif' };
  const time = new Date(mtimeMs);
  const month = String(time.getMonth() + 1).padStart(2, '0');
  return { yyyymm: `${String(time.getFullYear()).padStart(4, '0')}/${month}`, source: 'mtime' };
}

async function readStillCaptureTime(sourcePath: string): Promise<string | null> {
  const tagged = await inTime(inspectFile(sourcePath, readCaptureTimeFromExif, FIRST_READ_BYTES));
  if (tagged !== null) return tagged ?? null;
  for (const maxBytes of [CAPTURE_TIME_FAST_PREFIX_BYTES, CAPTURE_TIME_EXTENDED_PREFIX_BYTES]) {
    const prefix = await inTime(readFilePrefix(sourcePath, maxBytes));
    if (!prefix) break;
    const found = readCaptureTimeFromPrefix(prefix);
    if (found || prefix.length < maxBytes) return found;
  }
  return null;
}

/** Undefined when the disk doesn't answer. */
const inTime = <Result>(reading: Promise<Result>) => withTimeLimit(CAPTURE_TIME_READ_TIMEOUT_MS, reading);

const readFilePrefix = (filePath: string, maxBytes: number) =>
  withCameraFile(filePath, (file) => file.read({ offset: 0, length: Math.min(file.size, maxBytes) }), 0);
