import { expect, it, vi } from 'vitest';
import { useFileStore } from '../state/index.ts';
import { exampleWindow } from '../state/testing/exampleWindow.ts';
import { sizeThumbnailsByWheel } from './sizeThumbnailsByWheel.ts';

it('sizes thumbnails with Command held, but not by a scroll that was under way before', () => {
  const { page } = exampleWindow();
  vi.stubGlobal('document', { querySelector: () => null });
  sizeThumbnailsByWheel();
  const sizeAfter = (timeStamp: number, metaKey: boolean) => {
    const wheel = { deltaY: -60, deltaMode: 0, ctrlKey: false, metaKey, timeStamp };
    page.dispatchEvent(Object.defineProperties(new Event('wheel'), Object.getOwnPropertyDescriptors(wheel)));
    return useFileStore.getState().thumbSize;
  };
  const before = sizeAfter(1000, false);
  expect([sizeAfter(1016, true), sizeAfter(1032, true)]).toEqual([before, before]);
  expect(sizeAfter(2000, true)).toBe(before + 20);
});
