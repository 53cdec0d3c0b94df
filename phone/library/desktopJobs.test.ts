import { expect, it } from 'vitest';
import { organizeStatusText } from './desktopJobs.ts';

it.each([
  [{ appliedCount: 3, failedCount: 1 }, '3 imported / 1 failed'],
  [{ appliedCount: 3, deferredCount: 1 }, '3 imported'],
  [{ deferredCount: 1, pendingLocalFiles: 1 }, '2 waiting for download'],
  [{}, 'No new photos'],
])('tells of an organize run with %j', (counts, text) => {
  const none = { appliedCount: 0, failedCount: 0, deferredCount: 0, pendingLocalFiles: 0 };
  expect(organizeStatusText({ ...none, ...counts })).toBe(text);
});
