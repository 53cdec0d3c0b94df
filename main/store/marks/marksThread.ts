import { once } from 'node:events';
import path from 'node:path';
import { Worker } from 'node:worker_threads';
import type { Json } from '../../../common/library/packedManifest.ts';
import { getDbPath } from '../open.ts';

// In the built application the thread's script lies beside the main process's, in tests beside this file.
const script = path.join(import.meta.dirname, `marksReader${path.extname(import.meta.filename)}`);

/** Reads all marks beside the main loop. Answers a `PackedMarks`. */
export async function readMarksInThread(): Promise<Json> {
  const [marks] = await once(new Worker(script, { workerData: getDbPath() }), 'message');
  return marks;
}
