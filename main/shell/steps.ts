// Start and quit are lists of named steps, which run in their order.
import { withTimeout } from 'es-toolkit';

/** Awaited however long it takes. When it fails or answers 'quit', the later steps don't run. */
export type RequiredStep = readonly [name: string, run: () => unknown];

/**
 * A step that can't hold the program up, and whose failure is only logged. An 'optional' one is awaited for
 * a limited time; a 'background' one is started and not awaited.
 */
export type OptionalStep = readonly [name: string, run: () => unknown, kind: 'optional' | 'background'];

export type Step = RequiredStep | OptionalStep;

type StepsResult = { ended: 'done' | 'quit' } | { ended: 'failed'; step: string; error: unknown };

const OPTIONAL_STEP_TIMEOUT_MS = 5000;

/** Never rejects. `logTag` begins what is logged about optional and background steps. */
export async function runSteps(logTag: string, steps: readonly Step[]): Promise<StepsResult> {
  for (const [step, run, kind] of steps) {
    const attempt = async () => run();
    const logFailure = (error: unknown) => console.error(`[${logTag}] could not ${step}:`, error);
    if (kind === 'background') attempt().catch(logFailure);
    else if (kind === 'optional') await withTimeout(attempt, OPTIONAL_STEP_TIMEOUT_MS).catch(logFailure);
    else {
      try {
        if ((await run()) === 'quit') return { ended: 'quit' };
      } catch (error) {
        return { ended: 'failed', step, error };
      }
    }
  }
  return { ended: 'done' };
}
