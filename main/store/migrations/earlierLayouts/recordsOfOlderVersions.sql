CREATE TABLE cache (
  filePath TEXT PRIMARY KEY, hash TEXT NOT NULL, fileSize INTEGER NOT NULL, mtime REAL NOT NULL,
  thumbPath TEXT, metadata TEXT, createdAt INTEGER NOT NULL, accessedAt INTEGER NOT NULL
);
INSERT INTO cache VALUES
  ('/partial.nef', 'h', 1, 1, NULL, '{"preRotated":true}', 1, 1),
  ('/unprobed.nef', 'h', 1, 1, NULL, '{"codec":"NEF","iso":"1e2"}', 1, 1),
  ('/probed.nef', 'h', 1, 1, NULL, '{"afPoint":{"x":1},  "codec":"NEF"}', 1, 1),
  ('/damaged.nef', 'h', 1, 1, NULL, '{"codec":', 1, 1);
