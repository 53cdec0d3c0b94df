import { lotsOf } from '../../../common/base/lotsOf.ts';
import type { TimeOverride } from '../../../common/metadata/timeOverride.ts';
import { FILES_AT_ONCE } from '../filesAtOnce.ts';

type Correction = Omit<TimeOverride, 'updatedAt'>;

export async function readCorrections(filePaths: readonly string[]): Promise<Map<string, TimeOverride>> {
  const corrections = new Map<string, TimeOverride>();
  for (const lot of lotsOf(filePaths, FILES_AT_ONCE))
    for (const correction of Object.values(await window.vexaAPI.getTimeOverrides(lot)))
      corrections.set(correction.filePath, correction);
  return corrections;
}

export const storeCorrections = (filePaths: readonly string[], correctionOf: (path: string) => Correction) =>
  changeAllOrNone(filePaths, (lot) => window.vexaAPI.setTimeOverrides(lot.map(correctionOf)));

export const removeCorrections = (filePaths: readonly string[]) =>
  changeAllOrNone(filePaths, (lot) => window.vexaAPI.clearTimeOverrides(lot));

/** A failure must not leave some files moved and others not: nobody would find out which. */
async function changeAllOrNone(
  filePaths: readonly string[],
  change: (lot: string[]) => Promise<void>,
): Promise<void> {
  const changed: { lot: string[]; before: TimeOverride[] }[] = [];
  try {
    for (const lot of lotsOf(filePaths, FILES_AT_ONCE)) {
      const before = Object.values(await window.vexaAPI.getTimeOverrides(lot));
      await change(lot);
      changed.push({ lot, before });
    }
  } catch (error) {
    for (const { lot, before } of changed) {
      await window.vexaAPI.clearTimeOverrides(lot);
      await window.vexaAPI.setTimeOverrides(before);
    }
    throw error;
  }
}
