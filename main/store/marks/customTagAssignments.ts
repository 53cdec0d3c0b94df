import { CUSTOM_TAG_MAX_PER_FILE } from '../../../common/library/customTags.ts';
import { statement } from '../connection.ts';
import { upsertSql } from '../upsert.ts';
import { storeWork } from '../userWork.ts';
import { normalizeTagIds } from './customTagSettings.ts';
import { readMarks } from './readMarks.ts';

// A file lists its tags in the order in which they were given, those given together by id. Tags that were removed from
// the user's set stay with their files, and count towards the most that a file can have.

const assignmentsOf = statement<[filePath: string], { tagId: string }>(
  'SELECT tagId FROM custom_tag_assignments WHERE filePath = ? ORDER BY updatedAt, tagId',
);
const assign = statement<[{ filePath: string; tagId: string; updatedAt: number }]>(
  upsertSql('custom_tag_assignments', ['filePath', 'tagId'], ['updatedAt']),
);
const remove = statement<[filePath: string, tagId: string]>(
  'DELETE FROM custom_tag_assignments WHERE filePath = ? AND tagId = ?',
);
const clear = statement<[filePath: string]>('DELETE FROM custom_tag_assignments WHERE filePath = ?');

export function getAllCustomTagAssignments(): Record<string, string[]> {
  return Object.fromEntries(readMarks.customTags());
}

export function getCustomTagAssignmentsForFile(filePath: string): string[] {
  return assignmentsOf
    .all(filePath)
    .slice(0, CUSTOM_TAG_MAX_PER_FILE)
    .map(({ tagId }) => tagId);
}

/** Gives each file as many of the tags as it has room for. */
export function addCustomTagsToFiles(filePaths: string[], tagIds: string[]): void {
  storeWork(() => {
    const definedIds = normalizeTagIds(tagIds);
    const updatedAt = Date.now();
    for (const filePath of filePaths) addTags(filePath, definedIds, updatedAt);
  });
}

function addTags(filePath: string, tagIds: string[], updatedAt: number): void {
  const held = new Set(assignmentsOf.all(filePath).map(({ tagId }) => tagId));
  for (const tagId of tagIds) {
    if (!held.has(tagId) && held.size >= CUSTOM_TAG_MAX_PER_FILE) return;
    held.add(tagId);
    assign.run({ filePath, tagId, updatedAt });
  }
}

export function removeCustomTagsFromFiles(filePaths: string[], tagIds: string[]): void {
  storeWork(() => {
    for (const filePath of filePaths) for (const tagId of tagIds) remove.run(filePath, tagId);
  });
}

export function clearCustomTagsFromFiles(filePaths: string[]): void {
  storeWork(() => {
    for (const filePath of filePaths) clear.run(filePath);
  });
}
