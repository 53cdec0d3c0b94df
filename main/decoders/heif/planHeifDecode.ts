import { isHeifPath } from '../../../common/decoding/fileKinds.ts';
import { decodedFrom, type PlannedDecode } from '../decode.ts';
import { modificationTimeOf } from '../files.ts';
import { decodeHeifForEditing } from './decodeHeifForEditing.ts';

const FAILED = 'HEIF native decode failed';

export async function planHeifDecode(filePath: string): PlannedDecode<object> {
  if (!isHeifPath(filePath)) return { ok: false, error: 'unsupported HEIF extension' };
  return {
    ok: true,
    // Whether HLG values are kept follows from the file, so it needs no place in the key.
    key: { filePath, mtimeMs: await modificationTimeOf(filePath), variant: 'heif-native' },
    async run(signal) {
      const picture = await decodeHeifForEditing(filePath, signal);
      if (picture.ok) return decodedFrom(picture.kvr16, { isHLG: picture.isHLG }, FAILED);
      if (!signal.aborted) console.warn(`[heif] ${filePath}: ${picture.error}`);
      return { ok: false, error: FAILED };
    },
    detailsOf: () => ({}),
  };
}
