/*
 * Tries the import into Photos and the conversion with sips against small shell scripts that take
 * the place of the macOS programs. A test installs a script, makes a temporary export at a path
 * from buildPhotosSavePath, and then looks at the result, the recorded arguments and the files
 * that are left. The scripts need a Unix shell, so these tests are skipped on Windows.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { describe, expect, it, onTestFinished } from 'vitest';
import { isPackage } from '../../common/library/packages.ts';
import { isWindows } from '../../common/testing/platforms.ts';
import { convertWithSips } from './convertWithSips.ts';
import { beginRun } from './exportRun.ts';
import { buildPhotosSavePath, importToPhotos, tidyPhotosExports } from './photosApp.ts';
import { saveExport } from './saveExport.ts';
import { hostOn, out, withExportFolder } from './testing/exampleExports.ts';

withExportFolder();

/** A program of macOS, which Windows never starts. This one leaves its arguments in a file, a line for each. */
function install(name: string, script = '') {
  // Installing the same name again replaces the script, so a test can change how the program
  // behaves halfway through.
  const program = path.join(hostOn('darwin').systemProgramFolder, name);
  writeFileSync(program, `#!/bin/sh\nprintf '%s\\n' "$@" > "$0.args"\n${script}`, { mode: 0o755 });
  // Null as long as the program has never been started, which lets a test prove that a file was
  // refused beforehand.
  return () =>
    existsSync(`${program}.args`) ? readFileSync(`${program}.args`, 'utf8').trim().split('\n') : null;
}

function temporaryExport(baseName = 'a', extension = 'jpg') {
  const answer = buildPhotosSavePath(hostOn('darwin'), baseName, extension);
  if (!answer.ok) throw new Error(answer.error);
  // Forced, because the code under test may already have deleted the folder.
  onTestFinished(() => rmSync(path.dirname(answer.path), { recursive: true, force: true }));
  mkdirSync(path.dirname(answer.path), { recursive: true });
  writeFileSync(answer.path, 'picture');
  return answer.path;
}

describe.skipIf(isWindows)('Photos', () => {
  it.each([
    ['../a/b:c', 'HEIC', '.._a_b_c.heic'],
    ['', 'jpeg2000', 'export.jpg'],
  ])('gets %j and %j in a folder of its own as %s', async (baseName, extension, name) => {
    // The same name is asked for twice: the folders must differ, or one export would overwrite the
    // other.
    const [first, second] = [temporaryExport(baseName, extension), temporaryExport(baseName, extension)];
    expect(path.basename(first)).toBe(name);
    expect(first).not.toBe(second);
  });

  it('takes the file, which is deleted only when Photos has a copy', async () => {
    // Both kinds of quotes are in the name, as either would break a path that is pasted into the
    // text of a script.
    const file = temporaryExport('Bob\'s "best"');
    install('osascript', 'echo " not allowed " >&2; exit 1');
    // The message is what the program wrote to its error output, without the spaces around it.
    expect(await importToPhotos(hostOn('darwin'), file)).toEqual({ ok: false, error: 'not allowed' });
    expect(existsSync(file)).toBe(true);
    // A stand-in for Photos, which either refers to the file or has copied it. The second time, it is asked for the
    // picture "id".
    const photos = (imported: string) =>
      `if [ "$3" = id ]; then cp "${imported}" "$4"; else cp "$3" "$0.copy"; printf '%s' "$3" > "$0.file"; echo id; fi`;
    install('osascript', photos('$(cat "$0.file")'));
    expect(await importToPhotos(hostOn('darwin'), file)).toEqual({ ok: true });
    expect(readFileSync(file, 'utf8')).toBe('picture');
    install('osascript', photos('$0.copy'));
    expect(await importToPhotos(hostOn('darwin'), file)).toEqual({ ok: true });
    expect(existsSync(path.dirname(file))).toBe(false);
  });

  it('leaves nothing behind, and nothing for scans, when the export or the import fails', async () => {
    const host = hostOn('darwin');
    const refused = temporaryExport();
    // The folder's name counts as that of a package.
    expect(isPackage(path.basename(path.dirname(refused)))).toBe(true);
    install('osascript', 'echo "Not authorized to send Apple events to Photos. (-1743)" >&2; exit 1');
    expect(await importToPhotos(host, refused)).toMatchObject({
      error: expect.stringContaining('Privacy & Security'),
    });
    const answer = buildPhotosSavePath(host, 'b', 'heic');
    const savePath = answer.ok ? answer.path : '';
    const failed = { ok: false, error: 'not encoded' } as const;
    // The encoder fails after the path has been chosen, and its result must come back unchanged.
    expect(await saveExport(host, { runId: beginRun(), savePath }, async () => failed)).toEqual(failed);
    // Two levels up is the folder that holds those of the single exports. It must be gone as well
    // once both attempts have failed.
    const folderOfAll = path.dirname(path.dirname(refused));
    expect(existsSync(folderOfAll)).toBe(false);
    // This one is the user's.
    mkdirSync(folderOfAll);
    // Even when it is empty, a folder that was not made for an export survives the tidying.
    await tidyPhotosExports(host);
    expect(existsSync(folderOfAll)).toBe(true);
  });

  it('finds the file again under its name when the program was killed while it was asked for a copy', async () => {
    const host = hostOn('darwin');
    // Builds what a killed run leaves: a folder for copies from Photos, and files that each
    // contain their own name.
    const cutOff = (name: string, ...files: string[]) => {
      const folder = path.join(host.picturesFolder, 'Kivo Mediascope', `kivoma-photos-${name}`);
      mkdirSync(path.join(folder, 'from Photos'), { recursive: true });
      for (const file of files) writeFileSync(path.join(folder, file), file);
      return folder;
    };
    // In the first folder only the file that was set aside is left, in the second it lies beside
    // one with the proper name. Both must end up with a single "a.jpg" and without the inner
    // folder.
    const folders = [cutOff('1', 'a.jpg.kept'), cutOff('2', 'a.jpg', 'a.jpg.kept')];
    const empty = path.join(host.picturesFolder, 'Kivo Mediascope', 'kivoma-photos-3');
    mkdirSync(empty);
    // This folder was handed out during the present run, so its file may still be in use and must
    // keep its name.
    const underWay = `${temporaryExport()}.kept`;
    writeFileSync(underWay, 'picture');
    await tidyPhotosExports(host);
    expect(folders.map((folder) => readdirSync(folder))).toEqual([['a.jpg'], ['a.jpg']]);
    expect([existsSync(underWay), existsSync(empty)]).toEqual([true, false]);
  });

  it('is given no file from outside our own folders, and none on other platforms', async () => {
    const argumentsOf = install('osascript');
    const file = temporaryExport();
    writeFileSync(out('original.jpg'), 'original');
    // Begins with one of our own folders but leads out of it through "..". It is joined by hand
    // because path.join would resolve the detour, and a mere comparison of beginnings would let it
    // pass.
    const detour = `${path.dirname(file)}/${path.relative(path.dirname(file), out('original.jpg'))}`;
    for (const filePath of [out('original.jpg'), detour, `${file}.gone`, ''])
      expect(await importToPhotos(hostOn('darwin'), filePath)).toMatchObject({ ok: false });
    expect(await importToPhotos(hostOn('win32'), file)).toMatchObject({ ok: false });
    // No arguments were recorded, so none of these calls got as far as starting the program.
    expect([argumentsOf(), existsSync(out('original.jpg'))]).toEqual([null, true]);
  });
});

it.skipIf(isWindows)('sips converts a picture, and only a temporary one is deleted', async () => {
  // The empty loop leaves the last argument in "last", which is where the converted picture is
  // written.
  const argumentsOf = install('sips', 'for last; do :; done; echo converted > "$last"');
  writeFileSync(out('original.jpg'), 'original');
  // One picture of the user's and one temporary export, which differ only in whether they may be
  // deleted afterwards.
  const sources = [out('original.jpg'), temporaryExport()];
  const conversion = {
    runId: beginRun(),
    savePath: out('a.heic'),
    format: 'heif',
    quality: 0.876,
  } as const;
  for (const srcPath of sources) await convertWithSips(hostOn('darwin'), { ...conversion, srcPath });
  // Each run overwrites the recorded arguments, so these are from the second conversion. The
  // quality of 0.876 reaches sips as a whole percentage, 88.
  expect(argumentsOf()?.slice(0, 6).join(' ')).toBe('-s format heic -s formatOptions 88');
  expect(readFileSync(out('a.heic'), 'utf8')).toBe('converted\n');
  expect(sources.map((source) => existsSync(source))).toEqual([true, false]);
});
