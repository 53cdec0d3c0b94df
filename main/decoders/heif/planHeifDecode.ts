import { isHeifPath } from '../../../common/decoding/fileKinds.ts';
import { decodedFrom, type PlannedDecode } from '../decode.ts';
import { versionOf } from '../files.ts';
import { decodeHeifForEditing } from './decodeHeifForEditing.ts';

const FAILED = 'HEIF native decode failed';

export async function planHeifDecode(filePath: string): PlannedDecode<object> {
  if (!isHeifPath(filePath)) return { ok: false, error: 'unsupported HEIF extension' };
  const { size, mtimeMs } = await versionOf(filePath);
  return {
    ok: true,
    // Programs that turn a photo can leave its time as it was. Whether HLG values are kept follows from the file, so it needs
    // no place in the key.
    key: { filePath, mtimeMs, variant: `heif-native:${size}` },
    async run(signal) {
      const picture = await decodeHeifForEditing(filePath, signal);
      if (picture.ok) return decodedFrom(picture.kvr16, { isHLG: picture.isHLG }, FAILED);
      if (!signal.aborted) console.warn(`[heif] ${filePath}: ${picture.error}`);
      return { ok: false, error: FAILED };
    },
    detailsOf: () => ({}),
  };
}
