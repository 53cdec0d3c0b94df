/*
 * Copies the rows of the three group tables into the stack tables and drops each group table after
 * its copy. A table that isn't there is skipped, so a later run finds nothing left to copy.
 */
import { type Change, tableExists } from './layout.ts';

/**
 * The keys are the tables to copy from and to drop. A row whose key the stack table already holds
 * is ignored.
 */
const copies = {
  media_groups: `
    INSERT OR IGNORE INTO media_stacks (stackId, topFilePath, createdAt, updatedAt)
    SELECT groupId, coverFilePath, createdAt, updatedAt FROM media_groups`,
  // A file that was in two groups stays in the first.
  media_group_items: `
    INSERT OR IGNORE INTO media_stack_items (stackId, filePath, position, addedAt)
    SELECT groupId, filePath, position, addedAt FROM media_group_items ORDER BY rowid`,
  media_auto_group_overrides: `
    INSERT OR IGNORE INTO media_auto_stack_overrides (autoStackKey, topFilePath, ignored, updatedAt)
    SELECT autoGroupKey, coverFilePath, ignored, updatedAt FROM media_auto_group_overrides`,
};

/** Stacks were called groups. */
export const migrateMediaGroupTablesToStacks: Change = (db) => {
  db.exec(`
    DROP TRIGGER IF EXISTS media_group_items_on_cache_delete;
    DROP TRIGGER IF EXISTS media_group_items_on_cache_rename`);
  for (const [table, copy] of Object.entries(copies)) {
    if (tableExists(db, table)) db.exec(`${copy}; DROP TABLE ${table}`);
  }
};
