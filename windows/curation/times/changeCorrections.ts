import { chunk } from 'es-toolkit';
import type { TimeOverride } from '../../../common/metadata/timeOverride.ts';
import { FILES_AT_ONCE } from '../filesAtOnce.ts';

type Correction = Omit<TimeOverride, 'updatedAt'>;

export async function readCorrections(filePaths: readonly string[]): Promise<Map<string, TimeOverride>> {
  const corrections = new Map<string, TimeOverride>();
  for (const batch of chunk(filePaths, FILES_AT_ONCE))
    for (const correction of Object.values(await window.vexaAPI.getTimeOverrides(batch)))
      corrections.set(correction.filePath, correction);
  return corrections;
}

export const storeCorrections = (filePaths: readonly string[], correctionOf: (path: string) => Correction) =>
  changeAllOrNone(filePaths, (batch) => window.vexaAPI.setTimeOverrides(batch.map(correctionOf)));

export const removeCorrections = (filePaths: readonly string[]) =>
  changeAllOrNone(filePaths, (batch) => window.vexaAPI.clearTimeOverrides(batch));

/** Rolls back on failure: the user could not find out which files had been shifted and which not. */
async function changeAllOrNone(
  filePaths: readonly string[],
  change: (batch: string[]) => Promise<void>,
): Promise<void> {
  const changed: { batch: string[]; before: TimeOverride[] }[] = [];
  try {
    for (const batch of chunk(filePaths, FILES_AT_ONCE)) {
      const before = Object.values(await window.vexaAPI.getTimeOverrides(batch));
      await change(batch);
      changed.push({ batch, before });
    }
  } catch (error) {
    for (const { batch, before } of changed) {
      await window.vexaAPI.clearTimeOverrides(batch);
      await window.vexaAPI.setTimeOverrides(before);
    }
    throw error;
  }
}
