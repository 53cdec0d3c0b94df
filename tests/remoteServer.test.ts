// The desktop's side of the phone: the popover, and the hidden editor as a plain client drives it.
import sharp from 'sharp';
import { expect, it, vi } from 'vitest';
import { editOfRow } from '../common/edit/edit.ts';
import type { EditParamsRow } from '../common/edit/editParams.ts';
import { askServer, connectPhone, fileIdOf } from '../main/remote/testing/examplePhone.ts';
import { startRemoteServer } from './support/remoteServer.ts';
import { launchWithFolder, photoFolder, writePhoto } from './support/viewer.ts';

/**
 * Tries an assertion again for up to 30 seconds, also when it is asynchronous and rejects.
 */
const eventually = <Result>(assertion: () => Result) => vi.waitFor(assertion, 30_000);

it('is started, protected and stopped from the toolbar', async () => {
  using folder = photoFolder();
  await writePhoto(folder.file('a.jpg'));
  await using running = await launchWithFolder(folder.path);
  const { page } = running;
  const panel = page.getByRole('dialog', { name: 'Remote WebUI' });
  await page.getByRole('button', { name: 'Remote WebUI' }).click();

  const login = panel.getByRole('region', { name: 'Authentication' });
  await login.getByLabel('Require password').click();
  await login.getByLabel('Password', { exact: true }).fill('sesame');
  await login.getByLabel('Password', { exact: true }).press('Enter');
  await login.getByText('Protected').waitFor();
  expect(await login.getByRole('button', { name: 'Set', exact: true }).isDisabled()).toBe(true);

  await panel.getByRole('button', { name: 'Start' }).click();
  await panel.getByText('Stop Remote WebUI before changing the port.').waitFor();
  // The panel shows the port in front of the number of clients, so a text like ":8080 / 0 client"
  // gives 8080.
  const origin = `http://127.0.0.1:${/:(\d+) \/ 0 client/.exec(await panel.innerText())?.[1]}`;
  expect(String((await askServer(origin, '/kivoma/')).bytes)).toContain('<html');
  // The page itself is served without a login, but the API answers 401 until the cookie from the
  // login comes with the request.
  expect((await askServer(origin, '/api/files')).status).toBe(401);
  const { headers } = await askServer(origin, '/api/auth/login', { body: { password: 'sesame' } });
  const body = { fileIds: [fileIdOf(folder.file('a.jpg'))], rating: 4 };
  await askServer(origin, '/api/rating/set', { body, headers: { cookie: String(headers['set-cookie']) } });
  await page.waitForFunction(
    `__kivoFileStore.getState().fileRatings.get(${JSON.stringify(folder.file('a.jpg'))}) === 4`,
  );

  await panel.getByRole('button', { name: 'Stop' }).click();
  await panel.getByText('Stopped').waitFor();
  await expect(askServer(origin, '/api/status')).rejects.toThrow('ECONNREFUSED');
});

it('edits in a hidden window, which follows the library, is replaced when it dies, and saves at the stop', async () => {
  using folder = photoFolder();
  const filePath = folder.file('a.jpg');
  const fileId = fileIdOf(filePath);
  // Orientation 6 asks for a quarter turn, so frames have to come out upright, at 400 by 600
  // pixels.
  await writePhoto(filePath, { background: '#606060', orientation: 6 });
  await using running = await launchWithFolder(folder.path);
  const { page, app } = running;
  const connect = async () => connectPhone((await startRemoteServer(page)).origin);
  const phone = await connect();

  const control = (action: string, fields: object = {}) =>
    phone.send({ type: 'remote-control', fileId, action, ...fields });
  const shows = (tone: 'plain' | 'bright', size = [400, 600]) =>
    eventually(async () => {
      // One sample of the top left pixel tells the tones apart: the background #606060 is 96,
      // which is below 120, and a positive exposure lifts it above that. Only the latest frame
      // counts, since earlier ones may show an older edit.
      const { data, info } = await sharp(phone.frames.at(-1)).raw().toBuffer({ resolveWithObject: true });
      expect([(data[0] ?? 0) > 120 ? 'bright' : 'plain', info.width, info.height]).toEqual([tone, ...size]);
    });
  const stored = async () => {
    const row = await page.evaluate<EditParamsRow | null>(
      `vexaAPI.editParamsGet(${JSON.stringify(filePath)})`,
    );
    return row && editOfRow(row);
  };

  // All of it comes before the window has opened.
  phone.send({ type: 'select-file', fileId });
  control('tone-curve-master-set', { crop: { preset: 'soft-s', amount: 20 } });
  const crop = { cropRect: { x: 0, y: 0, w: 0.5, h: 1 }, cropPreset: 'free' };
  // Half the width of 400 pixels makes the frame 200 by 600. The crop and the curve set just
  // before have to end up in the same stored edit.
  phone.send({ type: 'commit-params', fileId, params: { exposure: 2 }, crop, reason: 'crop-confirm' });
  await shows('bright', [200, 600]);
  await eventually(async () =>
    expect(await stored()).toMatchObject({ params: { exposure: 2 }, toneCurveEnabled: true, ...crop }),
  );

  // Showing the original also drops the crop, so the frame is back at its full size. The restore
  // sends no values and still has to bring back the edit.
  control('set-params', { reason: 'preview-original', crop: {} });
  await shows('plain');
  control('set-params', { reason: 'preview-original-restore' });
  await shows('bright', [200, 600]);

  // The edit is deleted through the main window, and the hidden editor has to notice that by
  // itself.
  await page.evaluate(`vexaAPI.editParamsDelete(${JSON.stringify(filePath)}, true)`);
  await shows('plain');

  // destroy removes the hidden window without a regular close, so the next control message needs a
  // new one.
  await app.evaluate(({ BrowserWindow }) =>
    BrowserWindow.getAllWindows()
      .find(({ webContents }) => webContents.getURL().includes('remoteWorker'))
      ?.destroy(),
  );
  control('set-params', { params: { exposure: 9 } });
  await shows('bright');
  await page.evaluate('vexaAPI.remoteWebStop()');
  // The exposure of 9 is limited to 5. The full crop and the disabled curve show that the new
  // window began without the deleted edit. The row is read only once, so the stop must have waited
  // for the save.
  expect(await stored()).toMatchObject({
    params: { exposure: 5 },
    toneCurveEnabled: false,
    cropRect: { w: 1 },
  });
  const countWindows = () => app.evaluate(({ BrowserWindow }) => BrowserWindow.getAllWindows().length);
  await expect.poll(countWindows).toBe(1);

  // Only the hidden editor can carry out this request. So the server waits for it to open before it stops.
  const late = await connect();
  late.send({ type: 'remote-control', fileId, action: 'reset-all' });
  await late.until('remote-control-accepted');
  await page.evaluate('vexaAPI.remoteWebStop()');
  // The row with exposure 5 would still be there if the stop had dropped the reset.
  expect(await stored()).toBeNull();
});
