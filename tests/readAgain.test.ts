import path from 'node:path';
import Database from 'better-sqlite3';
import { expect, it } from 'vitest';
import { launchApplication } from './support/launchApplication.ts';
import { card, launchWithFolder, photoFolder, writePhoto } from './support/viewer.ts';

it('reads stills again that an earlier version has read, and keeps their marks', async () => {
  using folder = photoFolder();
  using userData = photoFolder();
  await writePhoto(folder.file('1.jpg'));
  const camera = '[...__kivoFileStore.getState().fileMetadataMap.values()][0]?.cameraModel';
  {
    await using running = await launchWithFolder(folder.path, { userData: userData.path });
    await expect.poll(() => running.page.evaluate(camera)).toBe('ILCE-1');
    await card(running.page, '1.jpg').click();
    await running.page.keyboard.press('4');
    await card(running.page, '★★★★').waitFor();
    // A selected file would be read for the details.
    await running.page.keyboard.press('Escape');
  }
  const db = new Database(path.join(userData.path, 'cache', 'cache.db'));
  db.exec(`
    UPDATE cache SET metadata = json_set(json_remove(metadata, '$.readerVersion'), '$.cameraModel', 'misread');
    UPDATE file_index SET cameraModel = 'misread';
    DELETE FROM settings WHERE key = 'still_reader_version'`);
  db.close();

  await using again = await launchApplication({ userData: userData.path });
  await expect.poll(() => again.page.evaluate(camera)).toBe('ILCE-1');
  await card(again.page, '★★★★').waitFor();
});
