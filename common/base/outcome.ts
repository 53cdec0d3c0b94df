import { messageOf } from './errors.ts';

/** The answer of an operation that can fail in an expected way. */
export type Outcome<Success extends { ok: true } = { ok: true }> = Success | { ok: false; error: string };

/** What an operation answers for whatever was thrown. */
export const failureOf = (error: unknown) => ({ ok: false, error: messageOf(error) }) as const;
