import { expect, it } from 'vitest';
import { externalAppsIn } from './externalApps.ts';

const viewer = { name: 'Viewer', path: '/opt/viewer' };

it.each([
  [null, []],
  ['', []],
  [JSON.stringify([viewer]), [viewer]],
  [JSON.stringify([viewer, null, { name: 'No path' }]), [viewer]],
  ['[{"name":"Vie', []],
  ['{}', []],
])('reads the stored text %s', (stored, apps) => {
  expect(externalAppsIn(stored)).toEqual(apps);
});
