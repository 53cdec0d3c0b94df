import { messageOf } from '../../common/base/errors.ts';

const REPORT_DELAY_MS = 500;

type FailureHandler = (failures: readonly string[]) => void;

const failures = new Set<string>();
let failureHandler: FailureHandler | undefined;
let timer: ReturnType<typeof setTimeout> | undefined;

/**
 * Runs a request that nobody awaits. A failure is reported to the user. To store a change that the window shows already,
 * such as a rating, there is the store's `saveShown`.
 */
export function inBackground<Answer>(request: Promise<Answer>, onSuccess?: (answer: Answer) => void): void {
  request.then(onSuccess).catch(reportFailure);
}

/** Collects failures for a moment, so that those with one cause make one message. */
export function reportFailure(error: unknown): void {
  console.error('[background]', error);
  failures.add(messageOf(error));
  if (!timer) timer = setTimeout(flushFailures, REPORT_DELAY_MS);
}

/** Sets how failures are shown; they queue up until there is a handler. Returns a function that unsets it. */
export function setFailureHandler(handler: FailureHandler): () => void {
  failureHandler = handler;
  flushFailures();
  return () => {
    failureHandler = undefined;
  };
}

function flushFailures(): void {
  timer = undefined;
  if (!failureHandler || failures.size === 0) return;
  failureHandler([...failures]);
  failures.clear();
}
