import { expect, it } from 'vitest';
import type { DisplayFileEntry } from '../list/index.ts';
import { PathMap } from '../pathMap.ts';
import { effectiveLutPath } from './luts.ts';

const clip = (filePath: string, codecType: string): DisplayFileEntry => ({
  filePath,
  fileName: filePath,
  fileSize: 1,
  mtime: 0,
  extension: '',
  codecType,
  mediaType: 'movie',
});

it.each([
  ['own', 'MOV', false, 'own.cube'],
  ['own', 'R3D', true, 'own.cube'],
  ['other', 'R3D', true, 'global.cube'],
  ['other', 'R3D', false, null],
  ['other', 'MOV', true, null],
])('the LUT of "%s", a %s, with the switch at %s', (filePath, codecType, globalLutEnabled, lutPath) => {
  const fileLuts = PathMap.of([['own', 'own.cube']]);
  const state = {
    fileLuts,
    globalLut: 'global.cube',
    globalLutEnabled,
    fileMetadataMap: new PathMap<never>(),
  };
  expect(effectiveLutPath(state, clip(filePath, codecType))).toBe(lutPath);
});
