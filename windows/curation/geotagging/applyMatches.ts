import { chunk } from 'es-toolkit';
import type { GpxAssignment } from '../../../common/metadata/gpx.ts';
import { useFileStore } from '../../state/index.ts';
import { FILES_AT_ONCE } from '../filesAtOnce.ts';

/** Stores the positions and has every window show them. After a failure, those stored until then are shown too. */
export async function applyMatches(assignments: readonly Omit<GpxAssignment, 'updatedAt'>[]): Promise<void> {
  const located: string[] = [];
  try {
    for (const batch of chunk(assignments, FILES_AT_ONCE)) {
      await window.vexaAPI.gpxApplyImport(batch);
      const filePaths = batch.map(({ filePath }) => filePath);
      located.push(...filePaths);
      await window.vexaAPI.clearMetadataCache(filePaths);
    }
  } finally {
    if (located.length > 0) show(located);
  }
}

function show(located: readonly string[]): void {
  useFileStore.setState(({ gpxFilePaths }) => ({ gpxFilePaths: new Set([...gpxFilePaths, ...located]) }));
  window.vexaAPI.batchLoadMetadata([...located]);
}
