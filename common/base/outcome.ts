/** The answer of an operation that can fail in an expected way. */
export type Outcome<Success extends { ok: true } = { ok: true }> = Success | { ok: false; error: string };
