CREATE TABLE folders (id INTEGER PRIMARY KEY AUTOINCREMENT, folderPath TEXT NOT NULL UNIQUE, addedAt INTEGER NOT NULL);
INSERT INTO folders (folderPath, addedAt) VALUES ('/last', 300), ('/first', 100), ('/middle', 200);
CREATE TABLE ratings (filePath TEXT PRIMARY KEY, rating INTEGER NOT NULL DEFAULT 0, updatedAt INTEGER NOT NULL);
INSERT INTO ratings VALUES ('/first/a.nef', 5, 1);
