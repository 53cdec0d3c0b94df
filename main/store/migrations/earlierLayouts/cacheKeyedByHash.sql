CREATE TABLE cache (
  hash TEXT PRIMARY KEY, filePath TEXT NOT NULL, fileSize INTEGER NOT NULL, mtime REAL NOT NULL,
  thumbPath TEXT, metadata TEXT, createdAt INTEGER NOT NULL, accessedAt INTEGER NOT NULL
);
INSERT INTO cache VALUES
  ('new', '/a.nef', 20, 200.5, '/t/new.jpg', '{"afPoint":null}', 2, 50),
  ('old', '/a.nef', 10, 100.5, '/t/old.jpg', '{"afPoint":null}', 1, 90),
  ('other', '/b.nef', 30, 300, NULL, NULL, 3, 60);
-- A trigger that names a table of which nothing is left.
CREATE TRIGGER abandoned AFTER DELETE ON cache BEGIN DELETE FROM gone WHERE filePath = OLD.filePath; END;
