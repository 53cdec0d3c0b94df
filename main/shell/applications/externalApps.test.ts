import { expect, it } from 'vitest';
import { externalAppsIn } from './externalApps.ts';

const viewer = { name: 'Viewer', path: '/opt/viewer' };

it.each([
  [null, []],
  [[viewer], [viewer]],
  [[viewer, null, { name: 'No path' }], [viewer]],
  [{}, []],
])('finds in %j what can be opened', (stored, apps) => {
  expect(externalAppsIn(stored)).toEqual(apps);
});
