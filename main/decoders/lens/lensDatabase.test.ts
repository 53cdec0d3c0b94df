/*
 * Imports small databases made up for the purpose and checks which lens and which correction the
 * helper program finds in them. An import copies a folder into the user's data, and a later
 * question reads the copy that is in place then, so a test has to import before it asks. The
 * questions go to a real helper, except where the last test makes `ask` fail.
 */
import { mkdirSync, readdirSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { describe, expect, it, vi } from 'vitest';
import { HelperPool } from '../../programs/index.ts';
import { withTemporaryUserData } from '../../store/testing/temporaryLibrary.ts';
import { userDataFolder } from '../../userDataFolder.ts';
import { getLensfunDbStatus, importLensfunDb, resetLensfunDb } from './databaseFolder.ts';
import { probeLens, resolveLens } from './lookUpLens.ts';

withTemporaryUserData();

/**
 * Only distortion is calibrated, which is why the profile below offers no other correction.
 */
const databaseWith = (lens: string) => `<lensdatabase version="1">
  <camera><maker>Acme</maker><model>One</model><mount>A</mount><cropfactor>1</cropfactor></camera>
  <lens><maker>Acme</maker><model>${lens}</model><mount>A</mount><cropfactor>1</cropfactor>
    <calibration><distortion model="poly3" focal="50" k1="-0.01"/></calibration>
  </lens>
</lensdatabase>`;

/**
 * Calls without a name write into the same folder, and files from earlier calls stay there.
 */
function folderWith(files: Record<string, string>, name = 'download'): string {
  const folder = path.join(userDataFolder(), name);
  for (const [file, text] of Object.entries(files)) {
    mkdirSync(path.dirname(path.join(folder, file)), { recursive: true });
    writeFileSync(path.join(folder, file), text);
  }
  return folder;
}

const importLens = (lens = 'Acme 50mm f/2') => importLensfunDb(folderWith({ 'a.xml': databaseWith(lens) }));
/**
 * Maker, model and lens are spelled otherwise than in the database, so the match can't rest on
 * equal text.
 */
const shot = {
  cameraMake: 'ACME Inc.',
  cameraModel: 'ACME One',
  lensModel: '50mm F2',
  focalLength: '50 mm',
  aperture: 'f/2.8',
  width: 600,
  height: 400,
  candidateKey: null,
};
const foundLens = async () => (await probeLens(shot)).autoSelectedCandidateLabel;

describe("the user's database", () => {
  it('is found in a download of the whole project, and goes with a reset', async () => {
    const files = { 'data/db/a.xml': databaseWith('50mm f/2'), 'data/db/timestamp.txt': '1700000000\n' };
    expect(await importLensfunDb(folderWith(files))).toEqual({
      source: 'user',
      path: path.join(userDataFolder(), 'lensfun', 'db'),
      hasOverride: true,
      updatedAtIso: '2023-11-14T22:13:20.000Z',
      updatedAtLabel: '2023-11-14',
    });
    // Whether a bundled database takes over depends on the build, so only the override is checked.
    expect(await resetLensfunDb()).toMatchObject({ hasOverride: false });
    expect(await resetLensfunDb()).toEqual(await getLensfunDbStatus());
  });

  it('is used from the next question on, and can be imported from itself', async () => {
    await importLens();
    expect(await foundLens()).toBe('Acme 50mm f/2');
    const status = await importLens('50mm f/2 Gold');
    // The chosen folder is the very copy that gets replaced. This works because its files are
    // copied aside before the swap. Without `timestamp.txt` the date is null.
    expect(await importLensfunDb(status.path ?? '')).toMatchObject({ source: 'user', updatedAtIso: null });
    expect(await foundLens()).toBe('Acme 50mm f/2 Gold');
  });

  it('stays when an import fails', async () => {
    await importLens();
    // This needs a folder of its own: in `download`, the `a.xml` of the first import would count
    // as a database.
    await expect(importLensfunDb(folderWith({ 'a.txt': '' }, 'empty'))).rejects.toThrow('No lensfun DB');
    const damaged = folderWith({ 'a.xml': databaseWith('other') }, 'damaged');
    // A folder passes the check for the ending `.xml` but can't be copied as a file, so the import
    // breaks off during copying.
    mkdirSync(path.join(damaged, 'b.xml'));
    await expect(importLensfunDb(damaged)).rejects.toThrow();
    expect(await foundLens()).toBe('Acme 50mm f/2');
    expect(readdirSync(path.join(userDataFolder(), 'lensfun'))).toEqual(['db']);
  });

  it('takes nothing but the database from its folder', async () => {
    const files = { 'a.xml': databaseWith('50mm f/2'), 'letter.txt': '', 'Pictures/b.xml': '' };
    await importLensfunDb(folderWith(files));
    expect(readdirSync(path.join(userDataFolder(), 'lensfun', 'db'))).toEqual(['a.xml']);
  });

  it('loses only the lenses of a damaged file, and says when none is left', async () => {
    // The import goes by file names alone, so it accepts this broken file. Only the questions
    // afterwards notice.
    await importLensfunDb(folderWith({ 'a.xml': '<lensdatabase><lens>' }));
    const error = expect.stringContaining('No lens could be read');
    expect(await probeLens(shot)).toMatchObject({
      ok: false,
      searchMode: 'probe-error',
      error,
      candidates: [],
    });
    expect(await resolveLens(shot)).toMatchObject({
      ok: false,
      searchMode: 'resolve-error',
      error,
      profile: null,
    });
    // The broken `a.xml` is still in the folder and is imported along with `b.xml`, whose lens
    // must be found all the same.
    await importLensfunDb(folderWith({ 'b.xml': databaseWith('50mm f/2') }));
    expect(await foundLens()).toBe('Acme 50mm f/2');
  });
});

it('answers with a map of the size that was asked for', async () => {
  await importLens();
  const { profile } = await resolveLens(shot);
  expect(profile).toMatchObject({
    width: 600,
    height: 400,
    gridSize: 65,
    availableCorrections: { distortion: true, tca: false, vignetting: false },
  });
  expect((await resolveLens({ ...shot, gridSize: 0.4 })).profile?.mapB).toHaveLength(16);
  expect(await resolveLens({ ...shot, lensModel: null })).toMatchObject({ ok: true, profile: null });
});

it('lists lenses for incomplete metadata, but corrects nothing by it', async () => {
  await importLens();
  const insufficient = { ok: false, searchMode: 'insufficient-metadata' };
  expect(await probeLens({ ...shot, aperture: null })).toMatchObject({
    candidates: [{}],
    autoSelectedCandidateKey: null,
  });
  // A focal length or width of 0 counts as missing.
  expect(await resolveLens({ ...shot, focalLength: '0 mm' })).toMatchObject(insufficient);
  expect(await probeLens({ ...shot, width: 0 })).toMatchObject(insufficient);
});

it('has a new helper answer when the first has died, and tells when that one dies too', async () => {
  await importLens();
  // The spy sits on the prototype, so it catches whichever pool is asked. Only the first call
  // fails; the next one reaches the real `ask`.
  const ask = vi.spyOn(HelperPool.prototype, 'ask').mockRejectedValueOnce(new Error('killed'));
  expect((await resolveLens(shot)).profile?.gridSize).toBe(65);
  ask.mockRejectedValue(new Error('killed'));
  await expect(resolveLens(shot)).rejects.toThrow('could not be worked out');
  ask.mockRestore();
});
