import { expect, it } from 'vitest';
import { registeredApps, withProgram, withRow } from './externalApps.ts';

it.each([
  ['C:\\Program Files\\Viewer.exe', 'Viewer'],
  ['/Applications/Viewer.app', 'Viewer'],
  ['/opt/.app', 'App 3'],
])('calls the program %s of an unnamed third row %s, and stores that row alone', (program, name) => {
  const apps = withProgram(withRow([], 0, { name: 'Only a name' }), 2, program);
  expect(apps).toHaveLength(3);
  expect(registeredApps(apps)).toEqual([{ name, path: program }]);
});

it('keeps the name of a row that gets another program', () => {
  expect(withProgram([{ name: 'Mine', path: '/a' }], 0, '/b')).toEqual([{ name: 'Mine', path: '/b' }]);
});
