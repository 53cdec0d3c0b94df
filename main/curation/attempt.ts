/** The system's error messages for steps that have failed, without paths, and each message only once. */
export type Causes = Set<string>;

/**
 * Runs one step of the work on many photos, and answers whether it succeeded. A failure is logged, and the system's
 * error message is added to `causes`, so that the work can go on with the other photos.
 */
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
