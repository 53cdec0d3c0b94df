import { programPath, runHelper } from '../../programs/index.ts';
import { getMountPoint, pathExists } from '../../volumes/index.ts';
import { lastJsonLine } from '../jsonLines.ts';
import { NikonWorker, type WorkerRequest } from './nikonWorker.ts';

type SdkAnswer =
  | { status: 'done'; data: unknown }
  | { status: 'failed'; error: string }
  /** The helper is not installed, the file's volume is gone, or the request was cancelled. */
  | { status: 'not-run' };

const worker = new NikonWorker();

export const nikonSdkHelper = () => programPath('nikon-sdk-helper');

export const shutdownNikonWorker = (): Promise<void> => worker.shutDown();

/** Asks the worker, and where that fails, a process of its own. */
export async function askSdk(filePath: string, request: WorkerRequest): Promise<SdkAnswer> {
  const program = nikonSdkHelper();
  // An ejected card would hold the worker for the whole time-out.
  if (!program || !(await pathExists(getMountPoint(filePath)))) return { status: 'not-run' };
  const answer = await worker.request(program, request);
  if (answer.status === 'done') return answer;
  if (answer.status === 'cancelled') return { status: 'not-run' };

  const { command, args, timeoutMs, signal } = request;
  const run = await runHelper(program, command === 'decode' ? args : [`--${command}`, ...args], {
    timeoutMs,
    signal,
  });
  if (run.ok) return { status: 'done', data: lastJsonLine(run.output) };
  if (run.reason === 'cancelled') return { status: 'not-run' };
  console.warn(`[nikon-sdk] "${command}" failed for ${filePath}: ${run.error}`);
  return { status: 'failed', error: run.error };
}
