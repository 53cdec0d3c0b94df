/*
 * Follows one run of reading again from start to end. Three photos are marked as outdated: one is
 * loaded directly while the run is held up, one is listed correctly, and one has a wrong value in
 * the index.
 */
import { expect, it } from 'vitest';
import { addRoot } from '../folders/index.ts';
import { refresh, take } from '../folders/testing/examplePhotos.ts';
import { at, openPage, sentEvents, withVolumes } from '../folders/testing/exampleVolumes.ts';
import { getOrganizeDb, markMetadataAsOutdated, readOutdatedFiles } from '../store/index.ts';
import { diskOf } from '../volumes/index.ts';
import { loadSingleMetadata } from './loadSingleMetadata.ts';
import { readOutdated } from './readOutdated.ts';

withVolumes();

it('reads old records again once nobody waits for the disk, and tells windows only of those that were wrong', async () => {
  const root = at('photos');
  const [selected = '', right = '', wrong = ''] = ['1.jpg', '2.jpg', '3.jpg'].map((name) =>
    at('photos', name),
  );
  for (const [index, filePath] of [selected, right, wrong].entries()) await take(filePath, index);
  await addRoot(root);
  await refresh();
  markMetadataAsOutdated([selected, right, wrong]);
  // Reading this photo again changes its row, while the row of the other stays equal.
  getOrganizeDb().prepare("UPDATE file_index SET exposureTime = '3' WHERE filePath = ?").run(wrong);
  openPage('main');

  // Paused before the run starts, so that it can't get ahead of the direct load.
  const resume = diskOf(root).pauseThumbnails();
  const reading = readOutdated(root);
  await loadSingleMetadata(selected);
  // The direct load has taken its photo off the list, and the run hasn't touched the other two.
  expect([...readOutdatedFiles(root)]).toEqual([[right, wrong]]);
  resume();
  await reading;
  expect([...readOutdatedFiles(root)]).toEqual([]);
  expect(sentEvents).toEqual([expect.stringMatching(/^main metadata-loaded .*photos\/3\.jpg/)]);
});
