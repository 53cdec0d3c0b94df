// The thread that moves what is in the write-ahead log of a library into its database file, and waits for the disk.
import { parentPort } from 'node:worker_threads';
import Database from 'better-sqlite3';

parentPort?.on('message', (file: string) => {
  try {
    // Not kept open: whoever closes a library last also clears its log away, which is to be the main process.
    const db = new Database(file, { fileMustExist: true });
    // The log begins anew only when nothing is left in it. The second and third look take what was written meanwhile.
    for (let look = 0; look < 3; look++) db.pragma('wal_checkpoint(PASSIVE)');
    db.close();
  } catch {
    // The next checkpoint covers what this one missed.
  }
  parentPort?.postMessage('done');
});
