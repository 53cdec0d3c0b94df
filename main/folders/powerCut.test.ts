import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { MANY_STARTS_MS } from '../../common/testing/platforms.ts';
import { closeLibrary, getOrganizeDb, openLibrary } from '../store/index.ts';
import { setUserDataFolder } from '../userDataFolder.ts';
import { FILE_COUNT } from './testing/endlessWork.ts';

/** The work goes on all the time, so each moment cuts it off somewhere else. */
async function cutOffAfter(milliseconds: number): Promise<string> {
  const userData = mkdtempSync(path.join(tmpdir(), 'cut-off-'));
  const script = path.join(import.meta.dirname, 'testing/endlessWork.ts');
  const work = spawn(process.execPath, [script, userData], {
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  await once(work.stdout, 'data');
  await wait(milliseconds);
  work.kill('SIGKILL');
  await once(work, 'exit');
  return userData;
}

it('finds a sound library with nothing half done after a run that was cut off', {
  timeout: MANY_STARTS_MS,
}, async () => {
  const moments = Array.from({ length: 12 }, () => Math.random() * 400);
  for (const userData of await Promise.all(moments.map(cutOffAfter))) {
    setUserDataFolder(userData);
    openLibrary();
    const db = getOrganizeDb();
    const count = (rows: string) => db.prepare(`SELECT count(*) FROM ${rows}`).pluck().get();
    expect(db.pragma('integrity_check', { simple: true })).toBe('ok');
    expect(count("sqlite_schema WHERE type = 'trigger'")).toBe(10);

    expect([0, FILE_COUNT]).toContain(count('files'));
    expect(count('files JOIN folders USING (folderPath)')).toBe(count('files'));
    expect([0, FILE_COUNT]).toContain(count('cache'));
    expect(count('files JOIN cache USING (filePath)')).toBe(count('cache'));
    expect(count('files JOIN ratings USING (filePath) WHERE rating = 3')).toBe(count('cache'));
    closeLibrary();
    rmSync(userData, { recursive: true });
  }
});
