/*
 * Checks that parseExternalApps keeps valid entries, drops broken ones and takes anything but a
 * list for an empty one.
 */
import { expect, it } from 'vitest';
import { parseExternalApps } from './externalApps.ts';

const viewer = { name: 'Viewer', path: '/opt/viewer' };

it.each([
  [null, []],
  [[viewer], [viewer]],
  [[viewer, null, { name: 'No path' }], [viewer]],
  [{}, []],
])('finds in %j what can be opened', (stored, apps) => {
  expect(parseExternalApps(stored)).toEqual(apps);
});
