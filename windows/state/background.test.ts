import { expect, it, vi } from 'vitest';
import { inBackground, tellFailuresBy } from './background.ts';

it('tells of saves that failed together in one message, even when nobody could be told yet', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const told = vi.fn();
  for (const channel of ['set-rating', 'set-color-label'])
    inBackground(
      Promise.reject(new Error(`Error invoking remote method '${channel}': SqliteError: disk full`)),
    );
  await vi.waitFor(() => expect(console.error).toHaveBeenCalledTimes(2));
  tellFailuresBy(told);
  expect(told.mock.calls).toEqual([[['disk full']]]);
});
