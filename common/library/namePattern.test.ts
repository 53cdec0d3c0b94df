import { expect, it } from 'vitest';
import { createNameMatcher } from './namePattern.ts';

it.each([
  ['dsc_1?', 'DSC_12.NEF', true],
  ['dsc_1?', 'xDSC_10.jpg', true],
  ['dsc_1?', 'DSC_1', false],
  ['a.b', 'a.b', true],
  ['a.b', 'axb', false],
  ['1*nef', 'DSC_0123.NEF', true],
  ['nef*1', 'DSC_0123.NEF', false],
  ['aa*aa', 'aaa', false],
  ['*', '', true],
  ['[京都](+)', 'x[京都](+).jpg', true],
  ['京?桜', '京𠮷桜.jpg', true],
  ['ガラス', 'ガラス.jpg'.normalize('NFD'), true],
  ['ｄｓｃ＊２３', 'DSC_0123.jpg', true],
  ['写真1', '写真１.jpg', true],
  ['パノラマ', 'ﾊﾟﾉﾗﾏ.jpg', true],
  ['ぱのらま', 'パノラマ.jpg', true],
])('"%s" in "%s": %s', (pattern, name, isFound) => {
  expect(createNameMatcher(pattern)(name)).toBe(isFound);
});

it('takes no longer for many stars', () => {
  const holdsPattern = createNameMatcher(`${'0*'.repeat(40)}1`);
  const start = process.cpuUsage();
  expect(holdsPattern('0'.repeat(10_000))).toBe(false);
  expect(process.cpuUsage(start).user).toBeLessThan(1e6);
});
