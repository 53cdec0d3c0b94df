/*
 * Tries the recognition of DaVinci Resolve's LUT folders on a described computer, so the rows for
 * macOS, Windows and Linux don't depend on where the tests run.
 */
import { expect, it } from 'vitest';
import { isDavinciLutPath } from './davinciFolders.ts';

const MAC = 'Library/Application Support/Blackmagic Design/DaVinci Resolve';
const WINDOWS = 'Blackmagic Design/DaVinci Resolve/Support/LUT';

it.each([
  ['darwin', `/${MAC}/LUT/Film/a.cube`, true],
  ['darwin', `/Users/ann/${MAC}/Support/LUT/a.cube`, true],
  ['darwin', `/${MAC}/LUT/../a.cube`, false],
  ['win32', `C:/ProgramData/${WINDOWS}/a.cube`, true],
  ['win32', `D:\\Roaming\\${WINDOWS}\\a.cube`, true],
  ['linux', `/${MAC}/LUT/a.cube`, false],
] as const)('on %s, whether DaVinci Resolve knows %s', (platform, lutPath, isKnown) => {
  // PROGRAMDATA is missing here, so the `C:/ProgramData` row relies on the fallback.
  const computer = { platform, home: '/Users/ann', env: { APPDATA: 'D:\\Roaming' } };
  expect(isDavinciLutPath(lutPath, computer)).toBe(isKnown);
});
