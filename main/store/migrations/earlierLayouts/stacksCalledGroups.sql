CREATE TABLE cache (
  filePath TEXT PRIMARY KEY, hash TEXT NOT NULL, fileSize INTEGER NOT NULL, mtime REAL NOT NULL,
  thumbPath TEXT, metadata TEXT, createdAt INTEGER NOT NULL, accessedAt INTEGER NOT NULL
);
CREATE TABLE media_groups (groupId TEXT PRIMARY KEY, coverFilePath TEXT, createdAt INTEGER, updatedAt INTEGER);
CREATE TABLE media_group_items (
  groupId TEXT, filePath TEXT, position INTEGER, addedAt INTEGER, PRIMARY KEY (groupId, filePath)
);
CREATE TABLE media_auto_group_overrides (
  autoGroupKey TEXT PRIMARY KEY, coverFilePath TEXT, ignored INTEGER, updatedAt INTEGER
);
CREATE TRIGGER media_group_items_on_cache_delete AFTER DELETE ON cache BEGIN
  DELETE FROM media_group_items WHERE filePath = OLD.filePath;
END;
INSERT INTO media_groups VALUES ('z', '/a.nef', 1, 2), ('b', NULL, 3, 4);
-- One file is in two groups, and one group is missing.
INSERT INTO media_group_items VALUES ('z', '/a.nef', 0, 5), ('b', '/a.nef', 0, 6), ('missing', '/c.nef', 0, 7);
INSERT INTO media_auto_group_overrides VALUES ('burst', '/a.nef', 1, 8);
