// The thread in which folders are walked: there a share that does not answer holds up nothing else.
import { parentPort } from 'node:worker_threads';
import { type Finding, type Walk, walkFolder } from './walkFolder.ts';

/** What is found, and at the end null. */
export type Message = Finding[] | null;

/** So many files are listed at a time, or fewer after a while, so that the first are shown at once. */
const FILES_AT_ONCE = 500;
const LONGEST_SILENCE_MS = 100;

parentPort?.on('message', (task: Walk) => {
  let findings: Finding[] = [];
  let fileCount = 0;
  let toldAt = performance.now();
  const tell = () => {
    parentPort?.postMessage(findings satisfies Message);
    findings = [];
    fileCount = 0;
    toldAt = performance.now();
  };
  walkFolder(task, (finding) => {
    findings.push(finding);
    if ('names' in finding) fileCount += finding.names.length;
    if (fileCount >= FILES_AT_ONCE || performance.now() - toldAt > LONGEST_SILENCE_MS) tell();
  });
  tell();
  parentPort?.postMessage(null satisfies Message);
});
