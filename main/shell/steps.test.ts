import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { runSteps, type Step } from './steps.ts';

const error = new Error('broken');
const hang = () => new Promise(() => {});
const reject = () => Promise.reject(error);
const fail = () => {
  throw error;
};

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it.each<[step: Step, waitsMs: number, logged: number]>([
  [['throw in the background', fail, 'background'], 0, 1],
  [['reject in the background', reject, 'background'], 0, 1],
  [['hang in the background', hang, 'background'], 0, 0],
  [['throw optionally', fail, 'optional'], 0, 1],
  [['hang optionally', hang, 'optional'], 5000, 1],
])('goes on after %j', async (step, waitsMs, logged) => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const start = Date.now();
  let waitedMs: number | undefined;
  const result = runSteps('test', [step, ['go on', () => (waitedMs = Date.now() - start)]]);
  await vi.runAllTimersAsync();

  expect(await result).toEqual({ ended: 'done' });
  expect(waitedMs).toBe(waitsMs);
  expect(log).toHaveBeenCalledTimes(logged);
});

it.each([
  [reject, { ended: 'failed', step: 'first', error }],
  [() => new Promise((resolve) => setTimeout(resolve, 60_000, 'quit')), { ended: 'quit' }],
])('ends at a required step that fails or quits, however long it takes (%#)', async (run, expected) => {
  const later = vi.fn();
  const result = runSteps('test', [
    ['first', run],
    ['later', later],
  ]);
  await vi.runAllTimersAsync();

  expect(await result).toEqual(expected);
  expect(later).not.toHaveBeenCalled();
});
