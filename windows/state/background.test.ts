/*
 * Checks that failures of background requests are kept until a handler is set, which then gets
 * them at once as one list.
 */
import { expect, it, vi } from 'vitest';
import { inBackground, setFailureHandler } from './background.ts';

it('reports saves that failed together in one message, even those from before there was a handler', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const handler = vi.fn();
  for (const channel of ['set-rating', 'set-color-label'])
    inBackground(
      Promise.reject(new Error(`Error invoking remote method '${channel}': SqliteError: disk full`)),
    );
  await vi.waitFor(() => expect(console.error).toHaveBeenCalledTimes(2));
  setFailureHandler(handler);
  // Both errors come down to the text `disk full`, which the set of failures holds once.
  expect(handler.mock.calls).toEqual([[['disk full']]]);
});
