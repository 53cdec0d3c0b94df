CREATE TABLE files (
  hash TEXT PRIMARY KEY, filePath TEXT NOT NULL, fileName TEXT NOT NULL, fileSize INTEGER NOT NULL,
  mtime REAL NOT NULL, extension TEXT NOT NULL, codecType TEXT NOT NULL, folderPath TEXT NOT NULL
);
CREATE TABLE folders (id INTEGER PRIMARY KEY AUTOINCREMENT, folderPath TEXT UNIQUE, addedAt INTEGER);
INSERT INTO folders (folderPath, addedAt) VALUES ('/r', 1);
CREATE INDEX idx_files_folderPath ON files (folderPath);
INSERT INTO files VALUES
  ('old', '/r/a.mov', 'a.mov', 10, 100, '.mov', 'MOV', '/r'),
  ('new', '/r/a.mov', 'a.mov', 20, 200, '.mov', 'MOV', '/r');
