// The thread that moves what is in the write-ahead log of a library into its database file, and waits for the disk.
import { parentPort } from 'node:worker_threads';
import Database from 'better-sqlite3';

parentPort?.on('message', (file: string) => {
  try {
    // Opened anew each time: whoever closes a library last also clears its log away, which should be the main process.
    const db = new Database(file, { fileMustExist: true });
    db.pragma('checkpoint_fullfsync = ON');
    // The log is written from its beginning again only once everything in it has been moved. So the second and third
    // pass take what was written during the one before.
    for (let look = 0; look < 3; look++) db.pragma('wal_checkpoint(PASSIVE)');
    db.close();
  } catch {
    // The next checkpoint covers what this one missed.
  }
  parentPort?.postMessage('done');
});
