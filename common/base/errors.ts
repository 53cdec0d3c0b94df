/** The text of whatever was thrown, without what the bridge puts before errors of the main process. */
export function messageOf(error: unknown): string {
  const message = error instanceof Error ? error.message : String(error);
  return message.replace(/^Error invoking remote method '.*?': (\w*Error: )?/, '');
}

/** Whether the system has failed with one of these codes, such as "ENOENT". */
export const hasErrorCode = (error: unknown, ...codes: string[]) =>
  error instanceof Error && 'code' in error && codes.includes(String(error.code));
