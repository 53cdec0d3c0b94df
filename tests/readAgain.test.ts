/*
 * Runs the application twice on the same user data and spoils the cached camera model in between,
 * to prove that the second run reads the files anew. The rating given in the first run has to
 * survive this.
 */
import path from 'node:path';
import Database from 'better-sqlite3';
import { expect, it } from 'vitest';
import { launchApplication } from './support/launchApplication.ts';
import { card, launchWithFolder, photoFolder, writePhoto } from './support/viewer.ts';

it('reads stills again that an earlier version has read, and keeps their marks', async () => {
  using folder = photoFolder();
  using userData = photoFolder();
  // The selected one starts with its full record, the other with what the file index has.
  const files = ['1.jpg', '2.jpg'].map(folder.file);
  for (const file of files) await writePhoto(file);
  const cameras = `${JSON.stringify(files)}.map((file) => __kivoFileStore.getState().fileMetadataMap.get(file)?.cameraModel)`;
  {
    await using running = await launchWithFolder(folder.path, { userData: userData.path });
    await expect.poll(() => running.page.evaluate(cameras)).toEqual(['ILCE-1', 'ILCE-1']);
    await card(running.page, '1.jpg').click();
    await running.page.keyboard.press('4');
    await card(running.page, '★★★★').waitFor();
  }
  const db = new Database(path.join(userData.path, 'cache', 'cache.db'));
  // Both copies of the model are spoiled, the one in the full record and the one in the file
  // index. Without readerVersion and the reader_version setting the records look like those of an
  // earlier reader. The database is opened only after the block above has ended the application.
  db.exec(`
    UPDATE cache SET metadata = json_set(json_remove(metadata, '$.readerVersion'), '$.cameraModel', 'misread');
    UPDATE file_index SET cameraModel = 'misread';
    DELETE FROM settings WHERE key = 'reader_version'`);
  db.close();

  await using again = await launchApplication({ userData: userData.path });
  await expect.poll(() => again.page.evaluate(cameras)).toEqual(['ILCE-1', 'ILCE-1']);
  await card(again.page, '★★★★').waitFor();
});
