import type { FileMetadata } from '../../common/metadata/fileMetadata.ts';
import { normalizeFujiProfileCarrierForRuntime } from '../../common/metadata/fujiProfile.ts';
import {
  applyTimeOverridesToMetadataMap,
  overlayAllGpxAssignmentsOnMetadataMap,
  parseStoredMetadata,
} from '../store/index.ts';

/**
 * Stored metadata as windows get it: with the positions and capture times that the user has assigned. Damaged records
 * are left out.
 */
export function metadataForWindows(
  stored: readonly (readonly [filePath: string, metadata: string | null])[],
): Record<string, FileMetadata> {
  const records = stored.flatMap(([filePath, text]) => {
    const metadata = parseStoredMetadata(text);
    return metadata ? [[filePath, normalizeFujiProfileCarrierForRuntime(metadata)] as const] : [];
  });
  return applyTimeOverridesToMetadataMap(overlayAllGpxAssignmentsOnMetadataMap(Object.fromEntries(records)));
}
