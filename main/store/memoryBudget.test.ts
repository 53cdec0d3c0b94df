import { afterEach, describe, expect, it } from 'vitest';
import { getDisplayMemoryBudgetProfile } from '../../common/settings/memoryBudget.ts';
import {
  applyRuntimeMemoryBudget,
  clearRuntimeMediaCaches,
  resolveStartupMemoryCeilingMb,
} from './memoryBudget.ts';
import {
  readPreviewMemoryCache,
  setPreviewMemoryCacheMaxBytes,
  writePreviewMemoryCache,
} from './previewMemoryCache.ts';
import { raw16SessionCache } from './raw16SessionCache.ts';

const MIB = 2 ** 20;
const GIB = 2 ** 30;

it.each([
  [10 * GIB - 1, 2048],
  [10 * GIB, 4096],
  [24 * GIB - 1, 4096],
  [24 * GIB, 8192],
  [48 * GIB - 1, 8192],
  [48 * GIB, 12288],
])('gives a machine with %i bytes a heap of %i MB', (totalBytes, ceiling) => {
  expect(resolveStartupMemoryCeilingMb(totalBytes)).toBe(ceiling);
});

it('has larger sizes on Windows, and those of the default for an unknown budget', () => {
  expect(getDisplayMemoryBudgetProfile('standard', { isWin: true }).fileGridViewportBufferRows).toBe(18);
  expect(getDisplayMemoryBudgetProfile('huge', { isWin: false })).toEqual(
    getDisplayMemoryBudgetProfile('standard', { isWin: false }),
  );
});

describe('keeps what was used last', () => {
  afterEach(() => {
    clearRuntimeMediaCaches();
    applyRuntimeMemoryBudget('standard');
  });
  const image = { base: new Uint8Array(10), width: 1, height: 1, isHLG: false };
  const key = (filePath: string) => ({ filePath, mtimeMs: 1 });

  it('of decoded images, by their number', () => {
    for (const name of ['a', 'b', 'c']) raw16SessionCache.write(key(name), image);
    raw16SessionCache.read(key('a'));
    raw16SessionCache.write(key('d'), image);
    expect(['a', 'b', 'c', 'd'].map((name) => raw16SessionCache.read(key(name)) !== null)).toEqual([
      true,
      false,
      true,
      true,
    ]);

    raw16SessionCache.setCapacity(0);
    expect(raw16SessionCache.getStats()).toEqual({ entries: 1, approxBytes: 10, capacity: 1 });
    expect(raw16SessionCache.read({ ...key('d'), pictureControl: 'asshot', fixedKelvin: 0 })).toBe(image);
    expect(raw16SessionCache.read({ ...key('d'), mtimeMs: 2 })).toBeNull();
  });

  it('of previews, by their size', () => {
    setPreviewMemoryCacheMaxBytes(MIB);
    const kept = (name: string, mtimeMs = 1) => readPreviewMemoryCache(name, { size: 1, mtimeMs }) !== null;
    const write = (name: string, size: number, mtimeMs = 1) =>
      writePreviewMemoryCache(name, { size: 1, mtimeMs }, Buffer.alloc(size), true);
    write('a', 8 * MIB);
    write('a', 7 * MIB);
    write('b', 9 * MIB);
    expect([kept('b'), kept('a')]).toEqual([true, true]);
    write('c', 1);
    expect([kept('a'), kept('b'), kept('c')]).toEqual([true, false, true]);
    write('large', 17 * MIB);
    write('timeless', 1, 0);
    expect([kept('large'), kept('a'), kept('timeless', 0)]).toEqual([false, false, false]);
  });
});
