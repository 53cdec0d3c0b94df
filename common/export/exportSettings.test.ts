import { afterEach, expect, it, vi } from 'vitest';
import { resolveExportHeifTargetBytes } from './exportQuality.ts';
import { DEFAULT_EXPORT_SETTINGS, type ExportSettings, mergeExportSettings } from './exportSettings.ts';

afterEach(() => vi.unstubAllGlobals());

const base: ExportSettings = {
  ...DEFAULT_EXPORT_SETTINGS,
  outputDir: '/out',
  customPx: 1200,
  format: 'heif420',
  targetSizeMb: 7,
  target: 'photos-app',
};

it.each([
  ['MacIntel', null, base],
  ['MacIntel', { format: 'heif', outputDir: '' }, { format: 'heif422', outputDir: '' }],
  ['MacIntel', { format: 'gif', target: 'cloud', sameName: 'true', customPx: true }, base],
  ['Win32', { format: 'heif422', target: 'photos-app' }, { format: 'jpg', target: 'folder' }],
  ['Linux x86_64', {}, { format: 'jpg', target: 'folder' }],
  ['Win32', { targetSizeMb: 0.04, customPx: 99 }, { targetSizeMb: 1, customPx: 100 }],
  ['Win32', { targetSizeMb: 250, customPx: 20001 }, { targetSizeMb: 200, customPx: 20000 }],
  ['Win32', { targetSizeMb: ' 2.349 ', customPx: 3840.5 }, { targetSizeMb: 2.3, customPx: 3841 }],
  ['Win32', { targetSizeMb: 'large', customPx: null }, { targetSizeMb: 7, customPx: 100 }],
])('on %s, %j is merged over the base', (platform, input, expected) => {
  vi.stubGlobal('navigator', { platform });
  expect(mergeExportSettings(input, { base })).toMatchObject(expected);
});

it.each<[Partial<ExportSettings>, number, number | null]>([
  [{ quality: 'target-size', targetSizeMb: 5 }, 6000, 4_999_999],
  [{ quality: 'target-size', targetSizeMb: 4.1, format: 'heif420' }, 6000, 4_099_998],
  [{ quality: 'high', format: 'heif422' }, 6000, 7_799_999],
  [{ quality: 'standard', format: 'heif422' }, 6000, 6_149_998],
  [{ quality: 'compressed', format: 'heif420' }, 6000, 3_299_999],
  [{ quality: 'high', format: 'heif420' }, Number.NaN, null],
  [{ quality: 'high', format: 'jpg' }, 6000, null],
])('the byte budget of %j at %d x 4000 is %d', (settings, width, bytes) => {
  expect(resolveExportHeifTargetBytes({ ...DEFAULT_EXPORT_SETTINGS, ...settings }, width, 4000)).toBe(bytes);
});
