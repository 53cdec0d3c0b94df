/*
 * Keeps one colour label for each file, as a number. Setting a label also stores the present time
 * and marks the row with synced 0. Batches use the same setter for each file, within a single
 * storeWork call.
 */
import { statement } from '../connection.ts';
import { upsertSql } from '../upsert.ts';
import { storeWork } from '../userWork.ts';
import { readMarks } from './readMarks.ts';

const labelOf = statement<[filePath: string], { colorId: number }>(
  'SELECT colorId FROM color_labels WHERE filePath = ?',
);
const store = statement<[{ filePath: string; colorId: number; updatedAt: number; synced: 0 }]>(
  upsertSql('color_labels', ['filePath'], ['colorId', 'updatedAt', 'synced']),
);

/**
 * A file without a row reads as 0, the same as a stored 0.
 */
export function getColorLabel(filePath: string): number {
  return labelOf.get(filePath)?.colorId ?? 0;
}

export function getAllColorLabels(): Record<string, number> {
  return Object.fromEntries(readMarks.colorLabels());
}

export function setColorLabel(filePath: string, colorId: number): void {
  store.run({ filePath, colorId, updatedAt: Date.now(), synced: 0 });
}

export function batchSetColorLabel(filePaths: string[], colorId: number): void {
  storeWork(() => {
    for (const filePath of filePaths) setColorLabel(filePath, colorId);
  });
}
