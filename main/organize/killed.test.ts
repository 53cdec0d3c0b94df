import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { globSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { range } from 'es-toolkit';
import { expect, it } from 'vitest';
import { MANY_STARTS_MS } from '../../common/testing/platforms.ts';
import { makeTemporaryFolder } from '../../common/testing/temporaryFolder.ts';
import { removeUnfinishedFiles } from '../files/index.ts';
import { closeLibrary, openLibrary } from '../store/index.ts';
import { setUserDataFolder } from '../userDataFolder.ts';
import { applyOrganize, previewOrganize } from './organize.ts';
import { loadOrganizeSettings } from './settings.ts';
import { photo, takeNewPhotosAtOnce } from './testing/endlessOrganizing.ts';

/** Answers how many photos were surely shot by then. */
async function killAfter(milliseconds: number) {
  const folder = makeTemporaryFolder();
  const script = path.join(import.meta.dirname, 'testing/endlessOrganizing.ts');
  const organizing = spawn(process.execPath, [script, folder], { stdio: ['ignore', 'pipe', 'inherit'] });
  const closed = once(organizing, 'close');
  let printed = '';
  organizing.stdout.on('data', (text) => {
    printed += text;
  });
  await once(organizing.stdout, 'data');
  await wait(milliseconds);
  organizing.kill('SIGKILL');
  expect(await closed).toEqual([null, 'SIGKILL']);
  return { folder, shot: Number(printed.trim().split('\n').at(-1)) };
}

/** The numbers of the photos in a folder. Every file that bears a photo's name must be a whole one. */
function photosIn(folder: string): number[] {
  const files = globSync('**/*.jpg', { cwd: folder });
  const contents = files.map((file) => readFileSync(path.join(folder, file)));
  return contents.map((content) => {
    const number = Number(/\d+/.exec(content.toString('latin1', 0, 20)));
    expect(content.equals(photo(number))).toBe(true);
    return number;
  });
}

const sorted = (numbers: number[]) => numbers.toSorted((one, other) => one - other);

it('has every photo at its source or whole at both destinations, whenever the program was killed', {
  timeout: MANY_STARTS_MS,
}, async () => {
  takeNewPhotosAtOnce();
  const moments = Array.from({ length: 10 }, () => Math.random() * 400);
  for (const { folder, shot } of await Promise.all(moments.map(killAfter))) {
    const filed = () => photosIn(`${folder}/filed`);
    const all = sorted([...photosIn(`${folder}/inbox`), ...filed()]);
    expect(all).toEqual(range(Math.max(shot, all.length)));
    expect(photosIn(`${folder}/library`)).toEqual(expect.arrayContaining(filed()));

    setUserDataFolder(path.join(folder, 'user-data'));
    openLibrary();
    await removeUnfinishedFiles();
    expect(globSync(`${folder}/{library,filed}/**/.*`)).toEqual([]);
    await applyOrganize((await previewOrganize(loadOrganizeSettings())).items);
    closeLibrary();
    expect([sorted(filed()), sorted(photosIn(`${folder}/library`))]).toEqual([all, all]);
  }
});
