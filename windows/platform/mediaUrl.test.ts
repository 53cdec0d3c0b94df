import { afterEach, expect, it, vi } from 'vitest';
import { mediaUrl } from './index.ts';

afterEach(() => vi.unstubAllGlobals());

it.each([
  ['/Volumes/Card 1/100%/a#b?.NEF', 'kivoma-video://media/%2FVolumes%2FCard%201%2F100%25%2Fa%23b%3F.NEF'],
  ['C:\\写真\\a.mp4', 'kivoma-video://media/C%3A%5C%E5%86%99%E7%9C%9F%5Ca.mp4'],
])('%s arrives whole, whatever its names hold', (path, address) => {
  vi.stubGlobal('window', {});
  expect(mediaUrl(path)).toBe(address);
});
