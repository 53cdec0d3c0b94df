/** Console lines that tell how long the user waits for a picture or a save. */
import { nameOf } from '../../common/base/paths.ts';

type Surface = 'preview' | 'edit';

interface Trace {
  id: number;
  filePath: string;
  startedAt: number;
  lastAt: number;
}

const activeTraces = new Map<Surface, Trace>();
let nextTraceId = 1;

const log = (line: object) => console.log('[response-trace]', JSON.stringify(line));

/** Call it at the user's input. It ends the surface's earlier trace. */
export function beginResponseTrace(surface: Surface, filePath: string): number {
  const id = nextTraceId++;
  const now = performance.now();
  activeTraces.set(surface, { id, filePath, startedAt: now, lastAt: now });
  log({ id, surface, file: nameOf(filePath), stage: 'input', totalMs: 0, deltaMs: 0 });
  return id;
}

/** A stage of a still that the user has left is not logged. The stage "full-display" ends the trace. */
export function markResponseTrace(surface: Surface, filePath: string, stage: string, detail?: object): void {
  const trace = activeTraces.get(surface);
  if (trace?.filePath !== filePath) return;
  const now = performance.now();
  const times = { totalMs: Math.round(now - trace.startedAt), deltaMs: Math.round(now - trace.lastAt) };
  log({ id: trace.id, surface, file: nameOf(filePath), stage, ...times, ...detail });
  trace.lastAt = now;
  if (stage === 'full-display') activeTraces.delete(surface);
}

/** `startedAt` is a time of `performance.now()`. */
export function logSaveComplete(filePath: string, startedAt: number): void {
  const totalMs = Math.round(performance.now() - startedAt);
  log({ surface: 'edit', file: nameOf(filePath), stage: 'save-complete', totalMs });
}
