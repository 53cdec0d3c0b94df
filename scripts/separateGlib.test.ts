/*
 * Tries the renaming on a copy of sharp and the packages listed with it, so the project's own
 * `node_modules` stays as it is. A fresh Node process, started in the copy's folder, then makes a
 * small picture.
 */
import { spawnSync } from 'node:child_process';
import { cpSync } from 'node:fs';
import path from 'node:path';
import { expect, it } from 'vitest';
import { makeTemporaryFolder } from '../common/testing/temporaryFolder.ts';
import { separateGlib } from './separateGlib.mjs';

const MAKE_PICTURE = `
  const create = { width: 9, height: 9, channels: 3, background: 'red' };
  require('sharp')({ create }).jpeg().toBuffer().then(({ length }) => console.log(length > 0));`;

it.skipIf(process.platform !== 'linux')('lets sharp work beside the GLib of the system', () => {
  const folder = makeTemporaryFolder();
  const nodeModules = path.join(folder, 'node_modules');
  for (const name of ['@img', 'detect-libc', 'semver', 'sharp'])
    cpSync(path.join(import.meta.dirname, '../node_modules', name), path.join(nodeModules, name), {
      recursive: true,
    });
  separateGlib(nodeModules);
  // The second call finds no `g_` names left, and must leave working files behind.
  separateGlib(nodeModules);

  // As in Electron, the system's GLib is there first.
  const env = { ...process.env, LD_PRELOAD: 'libgobject-2.0.so.0' };
  const { stdout, stderr } = spawnSync(process.execPath, ['-e', MAKE_PICTURE], {
    cwd: folder,
    env,
    encoding: 'utf8',
  });
  // Warnings count as failures too, even when the picture was made.
  expect([stdout, stderr]).toEqual(['true\n', '']);
});
