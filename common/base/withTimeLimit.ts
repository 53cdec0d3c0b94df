/**
 * The result of `work`, or undefined when it takes longer than `limitMs`. The work itself goes on. Where a timeout is
 * an error, use `withTimeout` of es-toolkit.
 */
export async function withTimeLimit<Result>(
  limitMs: number,
  work: Promise<Result>,
): Promise<Result | undefined> {
  const { promise: timeout, resolve } = Promise.withResolvers<undefined>();
  const timer = setTimeout(resolve, limitMs, undefined);
  try {
    return await Promise.race([work, timeout]);
  } finally {
    clearTimeout(timer);
  }
}
