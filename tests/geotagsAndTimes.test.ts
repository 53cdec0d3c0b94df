import { mkdirSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import sharp from 'sharp';
import { expect, it } from 'vitest';
import { makeTemporaryFolder } from '../common/testing/temporaryFolder.ts';
import { type Launched, launchApplication } from './support/launchApplication.ts';

const root = makeTemporaryFolder();
const photos = path.join(root, 'Walk');
const track = path.join(root, 'walk.gpx');
const launch = { userData: path.join(root, 'data'), env: { TZ: 'UTC' } };

const GPS = {
  GPSLatitudeRef: 'S',
  GPSLatitude: '33/1 0/1 0/1',
  GPSLongitudeRef: 'E',
  GPSLongitude: '18/1 0/1 0/1',
};

async function photograph(name: string, time: string, gps?: typeof GPS): Promise<void> {
  const picture = sharp({ create: { width: 60, height: 40, channels: 3, background: 'teal' } });
  const exif = { IFD2: { DateTimeOriginal: `2024:05:03 ${time}` }, ...(gps && { IFD3: gps }) };
  await picture.withExif(exif).jpeg().toFile(path.join(photos, name));
}

const trackPoint = (time: string) => `<trkpt lat="-34" lon="20"><time>2024-05-03T${time}Z</time></trkpt>`;

/** Previews the geotags of all photos in the folder, and returns status, name and time of each. */
async function previewGeotags({ page, answerDialogs, clickMenuItem }: Launched): Promise<string[]> {
  await clickMenuItem('assign-location-from-gpx');
  await answerDialogs([track]);
  await page.getByRole('button', { name: 'Choose GPX' }).click();
  await page.getByRole('button', { name: 'Preview' }).click();
  const rows = page.getByRole('table').locator('tbody tr');
  await rows.first().waitFor();
  return (await rows.allInnerTexts()).map((row) => row.split('\t').slice(1, 4).join(' | ')).sort();
}

it('keeps positions from a track, corrected times, and the positions that cameras recorded', async () => {
  mkdirSync(photos);
  await photograph('1.jpg', '10:00:00');
  await photograph('2.jpg', '10:00:30');
  await photograph('3.jpg', '09:59:00');
  await photograph('geotagged.jpg', '10:00:10', GPS);
  writeFileSync(
    track,
    `<gpx><trk><trkseg>${trackPoint('09:59:00')}${trackPoint('10:01:00')}</trkseg></trk></gpx>`,
  );
  {
    await using running = await launchApplication(launch);
    const { page } = running;
    await running.answerDialogs([photos]);
    await page.getByRole('button', { name: 'Add Folder' }).click();
    await page.getByRole('treeitem', { name: 'Walk' }).click();
    await page.getByText('Meta 4/4').waitFor();

    expect(await previewGeotags(running)).toEqual([
      'Existing GPS | geotagged.jpg | 2024-05-03 10:00:10',
      'Matched (interpolated) | 1.jpg | 2024-05-03 10:00:00',
      'Matched (interpolated) | 2.jpg | 2024-05-03 10:00:30',
      'Matched | 3.jpg | 2024-05-03 09:59:00',
    ]);
    await page.getByRole('button', { name: 'Apply (3)' }).click();
    await page.getByRole('dialog', { name: 'Applied GPX data to 3 file(s).' }).waitFor();
    await page.keyboard.press('Enter');
    await expect.poll(() => page.getByRole('dialog').count()).toBe(0);

    await page.getByText('1.jpg').click();
    for (const name of ['2.jpg', '3.jpg']) await page.getByText(name).click({ modifiers: ['Control'] });
    await running.clickMenuItem('edit-capture-time');
    const newTime = page.getByLabel('New Time');
    const anHourLater = new Date(Date.parse(`${await newTime.inputValue()}Z`) + 3_600_000);
    // With a wrong day, the photos leave the filtered list, and so the selection.
    await page.evaluate(
      `__kivoFileStore.setState(({ filters }) => ({ filters: { ...filters, dateTo: '2024-05-03' } }))`,
    );
    await newTime.fill('2024-05-04T10:00');
    // A photo that is still being read would get the typed time instead of its own, moved by an hour.
    const unread = JSON.stringify(path.join(photos, '3.jpg'));
    await page.evaluate(`
      globalThis.readLater = __kivoFileStore.getState().fileMetadataMap;
      __kivoFileStore.setState({ fileMetadataMap: readLater.without([${unread}]) });
      __kivoFileStore.getState().markMetadataPending([${unread}]);`);
    const apply = page.getByRole('button', { name: 'Apply' });
    await expect.poll(() => apply.isDisabled()).toBe(true);
    await page.evaluate(`__kivoFileStore.getState().batchSetFileMetadata([
      { filePath: ${unread}, metadata: readLater.get(${unread}) }])`);
    await apply.click();
    await page.getByRole('button', { name: 'Continue Editing' }).click();
    await newTime.fill(anHourLater.toISOString().slice(0, 19));
    await apply.click();
    await page.getByText('3 file(s) were updated successfully.').waitFor();
    await page.keyboard.press('Enter');

    await page.getByText('3.jpg').click();
    await running.clickMenuItem('edit-capture-time');
    // The preview window moves on while the dialog is open, and the menu is asked again.
    const second = JSON.stringify(path.join(photos, '2.jpg'));
    await page.evaluate(`vexaAPI.setMainSelectionFromSecondary(${second})`);
    await running.clickMenuItem('edit-capture-time');
    await page.getByRole('button', { name: 'Revert' }).click();
    await page.getByText('Capture Time Restored').waitFor();
    await page.evaluate(`__kivoFileStore.getState().removeFiles([${second}])`);
    await expect.poll(() => page.getByRole('dialog').count()).toBe(0);
    // Close the details panel: it would load full records, and the next start is to be tested without them.
    await page.keyboard.press('Control+p');
  }
  await using again = await launchApplication(launch);
  await again.page.getByText('Meta 4/4').waitFor();
  expect(await previewGeotags(again)).toEqual([
    'Existing GPS | 1.jpg | 2024-05-03 11:00:00',
    'Existing GPS | 2.jpg | 2024-05-03 10:00:30',
    'Existing GPS | 3.jpg | 2024-05-03 10:59:00',
    'Existing GPS | geotagged.jpg | 2024-05-03 10:00:10',
  ]);
});
