const TOLD_AFTER_MS = 500;

type Tell = (failures: readonly string[]) => void;

const failures = new Set<string>();
let tell: Tell | undefined;
let timer: ReturnType<typeof setTimeout> | undefined;

/**
 * Runs a request that nobody waits for, such as the saving of a change that the window already shows. The user is told
 * when it fails. `use` gets the answer.
 */
export function inBackground<Answer>(request: Promise<Answer>, use?: (answer: Answer) => void): void {
  request.then(use).catch(reportFailure);
}

/** Collects failures for a moment, so that those with one cause make one message. */
export function reportFailure(error: unknown): void {
  console.error('[background]', error);
  failures.add(messageOf(error));
  if (!timer) timer = setTimeout(tellAll, TOLD_AFTER_MS);
}

/** Says how the user is told. Failures wait until somebody does. */
export function tellFailuresBy(teller: Tell): () => void {
  tell = teller;
  tellAll();
  return () => {
    tell = undefined;
  };
}

function tellAll(): void {
  timer = undefined;
  if (!tell || failures.size === 0) return;
  tell([...failures]);
  failures.clear();
}

/** What an error says, without what the bridge puts before the main process's own words. */
export function messageOf(error: unknown): string {
  const message = error instanceof Error ? error.message : String(error);
  return message.replace(/^Error invoking remote method '.*?': (\w*Error: )?/, '');
}
