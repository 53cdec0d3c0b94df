import { mkdirSync, renameSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { expect, it } from 'vitest';
import { addRoot, ensureManagedFolderForPath } from '../folders/index.ts';
import { at, withVolumes } from '../folders/testing/exampleVolumes.ts';
import { folderReader } from './folderReader.ts';
import { type FoundFiles, walkFolder } from './walkFolder.ts';

withVolumes();

it('lists what is there by now when folders have changed places since the walk', async () => {
  for (const folder of ['May', 'June', 'July']) {
    mkdirSync(at('photos', folder), { recursive: true });
    writeFileSync(at('photos', folder, 'DSC_0001.NEF'), folder);
  }
  await addRoot(at('photos'));
  for (const folder of ['May', 'June', 'July'])
    await ensureManagedFolderForPath(at('photos', folder), at('photos'));
  const found: FoundFiles[] = [];
  const task = { root: at('photos'), except: [], showJpegSidecars: false, markerName: 'kivoma.dat' };
  walkFolder(task, (result) => 'names' in result && found.push(result));
  renameSync(at('photos/May'), at('photos/Between'));
  renameSync(at('photos/June'), at('photos/May'));
  renameSync(at('photos/Between'), at('photos/June'));

  const reader = folderReader(at('photos'), new Map(), false);
  const listed = await Promise.all(
    found.map(async (folder) => reader.confirm(folder, await reader.filesIn(folder))),
  );
  const sizes = listed.flat().map((file) => file && [path.dirname(file.filePath), file.fileSize]);
  expect(sizes).toEqual([
    [at('photos/July'), 'July'.length],
    [at('photos/June'), 'May'.length],
    [at('photos/May'), 'June'.length],
  ]);
});
