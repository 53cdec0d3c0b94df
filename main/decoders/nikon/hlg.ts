/*
 * Tells an HLG capture first by the cached metadata and, when that does not say so, by the first
 * 512 KiB of the file itself. Paths that are neither NEF nor HEIF are turned away before either
 * source is read.
 */
import { withTimeLimit } from '../../../common/base/withTimeLimit.ts';
import { isHeifPath, isNefPath } from '../../../common/decoding/fileKinds.ts';
import { EXPORT_SOFTWARE } from '../../../common/export/software.ts';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { readHeif, withCameraFile } from '../../containers/index.ts';
import { getCachedEntryByFilePath, parseStoredMetadata } from '../../store/index.ts';

const HEAD_BYTES = 512 * 1024;
/** The maker notes of a NEF end before this; behind it, sensor data may spell anything. */
const NEF_NOTES_END = 200_000;
const HLG_TRANSFER = 18;

/** Whether a NEF or HEIF still is an HLG capture of a Nikon camera. False when that can't be found out. */
export async function detectNikonHLG(filePath: string): Promise<boolean> {
  if (!isNefPath(filePath) && !isHeifPath(filePath)) return false;
  try {
    const metadata = parseStoredMetadata(getCachedEntryByFilePath(filePath)?.metadata ?? null);
    if (metadata && saysHlg(metadata, isNefPath(filePath))) return true;
    // A test that outlasts 5000 ms or a file that yields null counts as not HLG.
    return (await withTimeLimit(5000, showsHlg(filePath))) ?? false;
  } catch (error) {
    console.warn(`[nikon-sdk] HLG test of ${filePath} failed:`, error);
    return false;
  }
}

function saysHlg(
  { profile, colorTransfer, cameraMake, cameraModel, firmware }: FileMetadata,
  isNef: boolean,
): boolean {
  if (isNef) return /HLG/i.test(profile ?? '');
  // A missing make or model turns into the text "null" or "undefined" here, which does not match.
  // The firmware rules out exports, which may still name the camera.
  const isFromCamera = /NIKON/i.test(`${cameraMake} ${cameraModel}`) && !firmware?.includes(EXPORT_SOFTWARE);
  return isFromCamera && /HLG/i.test(`${profile} ${colorTransfer}`);
}

function showsHlg(filePath: string): Promise<boolean | null> {
  return withCameraFile(filePath, async (file) => {
    const head = await file.read({ offset: 0, length: Math.min(file.size, HEAD_BYTES) });
    if (!head) return false;
    // A "(HLG)" that starts at byte 200,000 is already outside the range. A shorter file is
    // searched whole.
    if (isNefPath(filePath)) return head.subarray(0, NEF_NOTES_END).includes('(HLG)');
    const hasHlgTransfer = (await file.inspect(readHeif))?.colour?.transfer === HLG_TRANSFER;
    return (
      hasHlgTransfer && head.includes('NIKON') && head.includes('HLG') && !head.includes(EXPORT_SOFTWARE)
    );
  });
}
