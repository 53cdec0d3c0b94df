import { afterEach, expect, it, vi } from 'vitest';
import { gradeImage, holdGradingWhileScrolling } from './gradedImages.ts';

vi.mock('./lutCache.ts', () => ({ loadAndCacheLut: async () => ({}) }));

class AnsweringWorker {
  onmessage?: (event: unknown) => void;
  postMessage() {
    queueMicrotask(() => this.onmessage?.({ data: { dataUrl: 'graded' } }));
  }
}

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it('grades during slow scrolling, and after fast scrolling only once that has ended', async () => {
  vi.useFakeTimers();
  vi.stubGlobal('Worker', AnsweringWorker);
  let top = 0;
  const scroll = async (pixelsPerFrame: number) => {
    for (let frame = 0; frame < 20; frame++) {
      await vi.advanceTimersByTimeAsync(16);
      top += pixelsPerFrame;
      holdGradingWhileScrolling(top);
    }
  };
  const graded: string[] = [];
  const grade = (url: string) =>
    gradeImage(url, '/look.cube', new AbortController().signal).then(() => graded.push(url));

  await scroll(5);
  void grade('slow');
  await scroll(5);
  await scroll(50);
  void grade('fast');
  await scroll(50);
  expect(graded).toEqual(['slow']);
  await vi.advanceTimersByTimeAsync(200);
  expect(graded).toEqual(['slow', 'fast']);
});
