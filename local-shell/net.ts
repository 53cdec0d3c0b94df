/*
 * Passes the application's `net.fetch` on to the global `fetch`.
 */
import type { Net } from 'electron';

export const net: Pick<Net, 'fetch'> = { fetch: (input, init) => fetch(input, init) };
