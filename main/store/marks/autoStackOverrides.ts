/*
 * Stores the user's choices for automatic stacks, with one row for each stack key: which photo
 * lies on top, and whether the stack is ignored. Each setter upserts its own column, so that one
 * choice leaves the other alone. When files move, the rows stay and only their keys are rewritten.
 */
import { type AutoStackOverride, movedAutoStackKey } from '../../../common/library/mediaStack.ts';
import { statement } from '../connection.ts';
import { storeWork } from '../userWork.ts';

const allOverrides = statement<[], Omit<AutoStackOverride, 'ignored'> & { ignored: number }>(
  'SELECT * FROM media_auto_stack_overrides',
);
/**
 * A conflict updates just the top and the time, so an ignored flag that was set earlier survives.
 */
const storeTop = statement<[autoStackKey: string, topFilePath: string, updatedAt: number]>(`
  INSERT INTO media_auto_stack_overrides (autoStackKey, topFilePath, updatedAt) VALUES (?, ?, ?)
  ON CONFLICT (autoStackKey) DO UPDATE SET topFilePath = excluded.topFilePath, updatedAt = excluded.updatedAt`);
const storeIgnored = statement<[autoStackKey: string, ignored: number, updatedAt: number]>(`
  INSERT INTO media_auto_stack_overrides (autoStackKey, ignored, updatedAt) VALUES (?, ?, ?)
  ON CONFLICT (autoStackKey) DO UPDATE SET ignored = excluded.ignored, updatedAt = excluded.updatedAt`);
/**
 * OR REPLACE deletes a row that already has the new key; without it, the rename would fail, as
 * keys are unique.
 */
const renameKey = statement<[newKey: string, autoStackKey: string]>(
  'UPDATE OR REPLACE media_auto_stack_overrides SET autoStackKey = ? WHERE autoStackKey = ?',
);

export function getAllMediaAutoStackOverrides(): AutoStackOverride[] {
  // SQLite has no booleans: 1 reads as true, anything else as false.
  return allOverrides.all().map((row) => ({ ...row, ignored: row.ignored === 1 }));
}

export function setMediaAutoStackTop(autoStackKey: string, topFilePath: string): void {
  storeWork(() => storeTop.run(autoStackKey, topFilePath, Date.now()));
}

export function setMediaAutoStackIgnored(autoStackKey: string, ignored: boolean): void {
  storeWork(() => storeIgnored.run(autoStackKey, ignored ? 1 : 0, Date.now()));
}

/** Keeps the user's choices for automatic stacks after their photos or folders have moved. */
export function moveAutoStackOverrides(newPathOf: (path: string) => string): void {
  // The list is complete before the first rename, so no update disturbs the reading.
  const moved = allOverrides
    .all()
    .map(({ autoStackKey }) => [movedAutoStackKey(autoStackKey, newPathOf), autoStackKey] as const)
    .filter(([newKey, autoStackKey]) => newKey !== autoStackKey);
  for (const [newKey, autoStackKey] of moved) renameKey.run(newKey, autoStackKey);
}
