import { isSupportedEditModeRawPath } from '../../decoding/fileKinds.ts';
import { isHlgLikeValue } from '../../export/hlgHeif.ts';
import type { EditEngine } from '../engine.ts';

interface LensSource {
  filePath: string;
  engine: EditEngine;
  isHLG?: boolean;
  /** The picture profile that the camera recorded, and the looks that are chosen or on their way. */
  profileKeys: readonly (string | null | undefined)[];
}

/** Whether an edit of this source may carry lens correction: only developed RAW files, and no HLG ones. */
export function isLensProfileSupportedForSource({
  filePath,
  engine,
  isHLG,
  profileKeys,
}: LensSource): boolean {
  return (
    engine !== 'jpg' && isSupportedEditModeRawPath(filePath) && !isHLG && !profileKeys.some(isHlgLikeValue)
  );
}
