/*
 * Checks readNotice against the repository's own notices and a temporary folder that plays the
 * installed one.
 */
import { writeFileSync } from 'node:fs';
import path from 'node:path';
import { expect, it } from 'vitest';
import { makeTemporaryFolder } from '../../../common/testing/temporaryFolder.ts';
import { notices, readNotice } from './readNotice.ts';

const ours = path.resolve(import.meta.dirname, '../../../bin/notices');
const installed = makeTemporaryFolder();

it('has a text for every notice', async () => {
  expect(notices.size).toBe(18);
  for (const id of notices) expect(await readNotice([ours], id), id).toMatch(/\w/);
});

// A disk that ignores case would find 'copying.mit', and a plain object would know 'constructor';
// the Set accepts exact names only.
it.each(['copying.mit', '../notices/NOTICE', '', 'constructor', '__proto__'])(
  'reads nothing for %j',
  async (id) => {
    expect(await readNotice([ours], id)).toBeNull();
  },
);

it('takes the installed text first, even an empty one', async () => {
  // The folder is chosen by whether the file exists, not by its content, so the empty text wins
  // over ours.
  writeFileSync(path.join(installed, 'NOTICE'), '');
  expect(await readNotice([installed, ours], 'NOTICE')).toBe('');
  expect(await readNotice([installed, ours], 'COPYING.MIT')).toContain('MIT License');
  expect(await readNotice([installed], 'COPYING.MIT')).toBeNull();
});
