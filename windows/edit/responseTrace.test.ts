/*
 * Checks which stages are logged for a surface, and how their times are counted, with a mocked
 * clock.
 */
import { expect, it, vi } from 'vitest';
import { beginResponseTrace, markResponseTrace } from './responseTrace.ts';

it('logs the stages of the still that is waited for, until it is fully shown', () => {
  const log = vi.spyOn(console, 'log').mockImplementation(() => {});
  const clock = vi.spyOn(performance, 'now').mockReturnValue(0);
  beginResponseTrace('preview', '/p/a.nef');
  beginResponseTrace('preview', 'C:\\p\\b.nef');
  // The second trace has replaced this one on the same surface, so nothing is logged.
  markResponseTrace('preview', '/p/a.nef', 'full-display');
  for (const [now, stage] of [
    [10, 'first-display'],
    [40, 'full-display'],
    [90, 'late'],
  ] as const) {
    clock.mockReturnValue(now);
    markResponseTrace('preview', 'C:\\p\\b.nef', stage, { source: 'edited' });
  }
  // The first two calls are the 'input' lines. The second delta is 40 - 10 = 30, and 'late' is
  // missing because 'full-display' ended the trace.
  expect(log.mock.calls.slice(2).map((words) => words.join(' '))).toEqual([
    '[response-trace] {"id":2,"surface":"preview","file":"b.nef","stage":"first-display","totalMs":10,"deltaMs":10,"source":"edited"}',
    '[response-trace] {"id":2,"surface":"preview","file":"b.nef","stage":"full-display","totalMs":40,"deltaMs":30,"source":"edited"}',
  ]);
  vi.restoreAllMocks();
});
