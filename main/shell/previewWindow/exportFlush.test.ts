/*
 * Runs the coordinator on fake timers, with plain functions in place of the preview page.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { PreviewExportFlushCoordinator } from './exportFlush.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('tells two requests for one file apart, and takes no answer about another file', async () => {
  const flush = new PreviewExportFlushCoordinator();
  const send = vi.fn();
  const answers = [flush.request('/a.nef', send), flush.request('/a.nef', send)];
  expect(send.mock.calls.flat().map(({ requestId }) => requestId)).toEqual([1, 2]);

  // The id is waiting but the path differs, so request 1 stays open.
  expect(flush.complete(1, '/b.nef', true)).toBe(false);
  expect(flush.complete(2, '/a.nef', true)).toBe(true);
  // The default limit of 2000 ms runs out for request 1. Request 2 has its answer already.
  vi.advanceTimersByTime(2000);
  expect(await Promise.all(answers)).toEqual([false, true]);
  expect(flush.complete(1, '/a.nef', true)).toBe(false);
});

it('gives up at once when the page goes away or cannot be asked', async () => {
  const flush = new PreviewExportFlushCoordinator();
  const waiting = flush.request('/a.nef', () => {});
  flush.cancelAll();
  const unsent = flush.request('/a.nef', () => {
    throw new Error('gone');
  });
  expect(await Promise.all([waiting, unsent])).toEqual([false, false]);
  // A timer left behind would mean that a request ended without clearing its limit.
  expect(vi.getTimerCount()).toBe(0);
});
