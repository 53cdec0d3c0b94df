CREATE TABLE photo_review (
  filePath TEXT PRIMARY KEY, imageHash TEXT NOT NULL, review_json TEXT NOT NULL, review_markdown TEXT NOT NULL,
  display_summary TEXT NOT NULL, thumbnail_path TEXT NOT NULL, critique_card_path TEXT NOT NULL,
  created_at INTEGER NOT NULL
);
INSERT INTO photo_review VALUES
  ('/a.nef', 'h1', '{}', '# A', 'fine', '/t1', '/c1', 1),
  ('/b.nef', 'h2', '{}', '# B', 'soft', '/t2', '/c2', 2);
