/** Why steps have failed, in the system's words without paths, each once. */
export type Causes = Set<string>;

/** Tries a step for some of many photos. The others go on when it fails. Answers whether it has succeeded. */
export async function attempt(causes: Causes, what: string, step: () => unknown): Promise<boolean> {
  try {
    await step();
    return true;
  } catch (error) {
    console.error(`[trash] Failed to ${what}:`, error);
    const isFromSystem = error instanceof Error && 'code' in error;
    if (isFromSystem) causes.add(error.message.replace(/ '.*/s, ''));
    return false;
  }
}
