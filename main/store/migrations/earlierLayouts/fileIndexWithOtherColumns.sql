CREATE TABLE file_index (filePath TEXT PRIMARY KEY, creationTime TEXT, updatedAt INTEGER NOT NULL);
INSERT INTO file_index VALUES ('/a.nef', '2020', 1);
CREATE TABLE file_time_override (
  filePath TEXT PRIMARY KEY, overriddenCreationTime TEXT NOT NULL, updatedAt INTEGER NOT NULL, source TEXT NOT NULL
);
INSERT INTO file_time_override VALUES ('/b.nef', '2021-05-01 10:00:00', 7, 'manual');
