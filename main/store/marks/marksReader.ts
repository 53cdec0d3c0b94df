// The thread that reads all marks. It sends them as JSON: the main process only hands them on.
import { parentPort, workerData } from 'node:worker_threads';
import { setConnection } from '../connection.ts';
import { openForReading } from '../openForReading.ts';
import { packMarks } from './readMarks.ts';

setConnection(openForReading(workerData));
const json = new TextEncoder().encode(JSON.stringify(packMarks()));
// The bytes are transferred, not copied.
parentPort?.postMessage(json, [json.buffer]);
