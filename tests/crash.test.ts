// What a photographer has done must outlive a crash.
import { once } from 'node:events';
import { expect, it } from 'vitest';
import { openEditor, storedEdit } from './support/editor.ts';
import { launchApplication } from './support/launchApplication.ts';
import { hasPhoneBrowser, launchPhones } from './support/phone.ts';
import { startRemoteServer } from './support/remoteServer.ts';
import { launchWithFolder, photoFolder, writePhoto } from './support/viewer.ts';

it.skipIf(!hasPhoneBrowser)(
  'keeps what a phone has done, and the desk beside it, to a photo that both still have open',
  async () => {
    using folder = photoFolder();
    using data = photoFolder();
    const photo = folder.file('A.JPG');
    await writePhoto(photo);
    const { app, page } = await launchWithFolder(folder.path, { userData: data.path });
    await page.getByText('Meta 1/1').waitFor();
    await using phones = await launchPhones();
    const phone = await phones.open((await startRemoteServer(page)).url);
    await phone.card('A.JPG').tap();
    await phone.button('Edit').tap();

    await openEditor(page, 'A.JPG');
    await page.keyboard.press('c');
    await page.getByRole('button', { name: 'CW', exact: true }).click();
    await phone.button('Soft S').tap();
    await phone.button('Auto').tap();
    await phone.button('Recalculate from Image').tap();
    const edited = { baseRotationDelta90: 1, toneCurveEnabled: true, autoTone: { enabled: true } };
    await expect.poll(() => storedEdit(page, photo)).toMatchObject(edited);
    const ended = once(app.process(), 'exit');
    app.process().kill('SIGKILL');
    await ended;

    await using restarted = await launchApplication({ userData: data.path });
    expect(await storedEdit(restarted.page, photo)).toMatchObject(edited);
  },
);
