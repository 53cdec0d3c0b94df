import { statement } from '../connection.ts';
import { storeWork } from '../userWork.ts';

const labelOf = statement<[filePath: string], { colorId: number }>(
  'SELECT colorId FROM color_labels WHERE filePath = ?',
);
const labelled = statement<[], { filePath: string; colorId: number }>(
  'SELECT filePath, colorId FROM color_labels WHERE colorId > 0',
);
const store = statement<[filePath: string, colorId: number, updatedAt: number]>(
  'INSERT OR REPLACE INTO color_labels (filePath, colorId, updatedAt, synced) VALUES (?, ?, ?, 0)',
);

export function getColorLabel(filePath: string): number {
  return labelOf.get(filePath)?.colorId ?? 0;
}

export function getAllColorLabels(): Record<string, number> {
  return Object.fromEntries(labelled.all().map(({ filePath, colorId }) => [filePath, colorId]));
}

export function setColorLabel(filePath: string, colorId: number): void {
  store.run(filePath, colorId, Date.now());
}

export function batchSetColorLabel(filePaths: string[], colorId: number): void {
  storeWork(() => {
    for (const filePath of filePaths) setColorLabel(filePath, colorId);
  });
}
