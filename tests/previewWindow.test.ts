/*
 * Opens photos in a launched application and checks that a preview in a second window keeps step
 * with the main one. The tests turn on multiWindowEnabled in the store, open the preview with a
 * double click on a card, and then act through both pages and Electron's main process. What one
 * window tells the other arrives late, so such expectations poll or wait. A single read straight
 * after a call, in contrast, checks that the call itself has waited for its work to be done.
 */
import { once } from 'node:events';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { editorReady } from './support/editor.ts';
import { type Launched, launchApplication } from './support/launchApplication.ts';
import {
  card,
  centreOf,
  colorAt,
  launchWithFolder,
  photoFolder,
  setStore,
  shownPicture,
  writePhoto,
} from './support/viewer.ts';

/**
 * The listener is in place before the double click, since the window may open before a later one
 * could be set. The page is handed back as soon as the window exists, so a caller that needs the
 * picture waits for it with shownPicture.
 */
async function openPreviewWindow({ app, page }: Launched, name: string): Promise<Page> {
  const opened = app.waitForEvent('window');
  await card(page, name).dblclick();
  return opened;
}

/**
 * Relies on the main window being the first of all windows. While there is no second one the
 * result is [undefined, undefined], so a poll goes on instead of failing. getNormalBounds gives
 * the bounds that the window has when it is not maximized.
 */
const previewState = ({ app }: Launched) =>
  app.evaluate(({ BrowserWindow }) => {
    const [, preview] = BrowserWindow.getAllWindows();
    return [preview?.isMaximized(), preview?.getNormalBounds()];
  });

it('follows the main window and leads it, saves before an export and before closing, and comes back', async () => {
  using folder = photoFolder();
  using userData = photoFolder();
  for (const name of ['1.jpg', '2.jpg', '3.jpg']) await writePhoto(folder.file(name));
  const bounds = { x: 200, y: 100, width: 900, height: 700 };
  const third = JSON.stringify(folder.file('3.jpg'));
  // The block ends the first run before the launch below uses the same user data.
  {
    await using running = await launchWithFolder(folder.path, { userData: userData.path });
    const { app, page } = running;
    await setStore(page, { multiWindowEnabled: true, restoreLastSession: true });
    const preview = await openPreviewWindow(running, '1.jpg');
    await shownPicture(preview, '1.jpg').waitFor();
    expect(await page.locator('.still-preview-root').count()).toBe(0);

    await card(page, '2.jpg').click();
    await shownPicture(preview, '2.jpg').waitFor();
    expect(await preview.title()).toBe('2.jpg — Kivo');
    // ArrowRight goes from 2.jpg to 3.jpg and 4 rates it. Space and Escape must not close the
    // window, which still has to show 3.jpg afterwards.
    for (const key of ['ArrowRight', '4', 'Space', 'Escape']) await preview.keyboard.press(key);
    await expect.poll(() => card(page, '3.jpg').innerText()).toContain('★★★★');
    await expect.poll(() => card(page, '3.jpg').getAttribute('data-current')).toBe('true');
    await shownPicture(preview, '3.jpg').waitFor();

    // Acts as an editor that fails to save. An export of 3.jpg is then refused because the preview
    // shows it, while 1.jpg is not shown and may go ahead, hence [false, true].
    await preview.evaluate('void (globalThis.__kivomaFlushEditForExport = async () => false)');
    const mayExport = (name: string) =>
      page.evaluate(`vexaAPI.previewFlushEditBeforeExport(${JSON.stringify(folder.file(name))})`);
    expect([await mayExport('3.jpg'), await mayExport('1.jpg')]).toEqual([false, true]);

    // The bounds are set before the window is maximized, so that they stay its normal bounds,
    // which previewState compares later.
    await app.evaluate(({ BrowserWindow }, wanted) => {
      const [, window] = BrowserWindow.getAllWindows();
      window?.setBounds(wanted);
      window?.maximize();
    }, bounds);
    // The save is made to take 300 ms. If the close did not wait for it, editParamsGet would find
    // no such edit, as it is asked just once when closePreviewWindow has returned.
    await preview.evaluate(
      `void (globalThis.__kivomaFlushEdit = async () => {
        await new Promise((resolve) => setTimeout(resolve, 300));
        await vexaAPI.editParamsSet(${third}, '{"exposure":1}', null);
      })`,
    );
    await preview.getByRole('button', { name: 'Filmstrip' }).click();
    await page.evaluate('vexaAPI.closePreviewWindow()');
    expect(await page.evaluate(`vexaAPI.editParamsGet(${third})`)).toMatchObject({
      paramsJson: '{"exposure":1}',
    });
    await expect.poll(() => page.evaluate('__kivoFileStore.getState().showPreviewFilmstrip')).toBe(false);

    // The selection moves on while the window is still loading.
    const again = await openPreviewWindow(running, '1.jpg');
    await page.keyboard.press('ArrowRight');
    await shownPicture(again, '2.jpg').waitFor();
    await again.keyboard.press('ControlOrMeta+e');
    await editorReady(again, '2.jpg');
    expect(await previewState(running)).toEqual([true, bounds]);
  }

  // No folder is passed this time: the session kept in the user data has to bring back the stills,
  // the preview window and its place.
  await using running = await launchApplication({ userData: userData.path });
  await expect.poll(() => previewState(running)).toEqual([true, bounds]);
  await card(running.page, '1.jpg').click();
  await expect.poll(() => running.app.windows().length).toBe(2);
  const [, restored = running.page] = running.app.windows();
  await shownPicture(restored, '1.jpg').waitFor();

  // On macOS the application outlives its windows; elsewhere it ends with them.
  const closed = restored.waitForEvent('close');
  // Only the main window is closed here, and the preview has to go with it.
  await running.app.evaluate(({ BrowserWindow }) => BrowserWindow.getAllWindows()[0]?.close());
  await closed;
});

it('shows the selected still when a workspace opens it', async () => {
  using folder = photoFolder();
  for (const name of ['1.jpg', '2.jpg']) await writePhoto(folder.file(name));
  await using running = await launchWithFolder(folder.path);
  const { app, page } = running;
  await setStore(page, { multiWindowEnabled: true });
  await openPreviewWindow(running, '1.jpg');
  // The workspace is saved while the preview is open on 1.jpg. When it is applied the selection is
  // 2.jpg, and that is what the new window has to show.
  await page.evaluate("vexaAPI.workspaceSave('Two windows')");
  await page.evaluate('vexaAPI.closePreviewWindow()');
  await card(page, '2.jpg').click();

  const opened = app.waitForEvent('window');
  await page.evaluate('vexaAPI.workspaceList().then(([{ id }]) => vexaAPI.workspaceApply(id))');
  await shownPicture(await opened, '2.jpg').waitFor();
});

it('keeps both windows open when its edit can not be saved at a quit, and the user calls that off', async () => {
  using folder = photoFolder();
  await writePhoto(folder.file('1.jpg'));
  // Not declared with using, since the test itself brings the application to its end and awaits
  // the exit.
  const running = await launchWithFolder(folder.path);
  const { app, page } = running;
  const ended = once(app.process(), 'exit');
  await setStore(page, { multiWindowEnabled: true });
  const preview = await openPreviewWindow(running, '1.jpg');
  await shownPicture(preview, '1.jpg').waitFor();
  await preview.keyboard.press('ControlOrMeta+e');
  await editorReady(preview, '1.jpg');
  await preview.locator('[data-slider="exposure"] input').fill('1');
  // Without its handler, a call of this channel from a page is rejected, so the edit just made can
  // not be saved.
  await app.evaluate(({ ipcMain }) => ipcMain.removeHandler('edit-params:set'));

  const quit = () => app.evaluate((electron) => electron.app.quit());
  const closeUnsaved = preview.getByRole('button', { name: 'Close Without Saving' });
  await quit();
  await closeUnsaved.waitFor();
  // Escape calls off the quit. The click on a card and the second question then show that both
  // windows are still at work.
  await preview.keyboard.press('Escape');
  await closeUnsaved.waitFor({ state: 'detached' });
  await card(page, '1.jpg').click();
  await quit();
  // The page can be gone before the click has returned.
  closeUnsaved.click().catch(() => {});
  expect(await ended).toEqual([0, null]);
});

it('shows an edit as soon as it is pasted in the main window', async () => {
  using folder = photoFolder();
  for (const name of ['dark.jpg', 'bright.jpg']) await writePhoto(folder.file(name));
  await using running = await launchWithFolder(folder.path);
  const { page } = running;
  for (const [name, exposure] of Object.entries({ 'dark.jpg': -3, 'bright.jpg': 3 })) {
    const edit = [folder.file(name), `{"exposure":${exposure}}`, null];
    await page.evaluate(`vexaAPI.editParamsSet(...${JSON.stringify(edit)})`);
  }
  await page.reload();
  const choose = async (name: string, entry: string) => {
    await card(page, name).click({ button: 'right' });
    await page.getByRole('menuitem', { name: entry }).click();
  };
  await choose('bright.jpg', 'Copy Edit');

  await setStore(page, { multiWindowEnabled: true });
  const preview = await openPreviewWindow(running, 'dark.jpg');
  await preview.getByRole('button', { name: 'Edited' }).click();
  const picture = preview.locator('[data-picture="edited"]');
  // Index 2 is the blue channel. Exposure -3 has to keep it below 90 and the pasted exposure 3 has
  // to lift it above 200, so a picture that was not drawn again fails.
  const blueInMiddle = async () => (await colorAt(preview, await centreOf(picture)))[2];
  await picture.waitFor();
  expect(await blueInMiddle()).toBeLessThan(90);
  await choose('dark.jpg', 'Paste Edit');
  await page.getByRole('button', { name: 'Paste', exact: true }).click();
  await expect.poll(blueInMiddle, { timeout: 10_000 }).toBeGreaterThan(200);
});

it('goes on to the next still when the shown one is put in the trash, and keeps showing the last', async () => {
  using folder = photoFolder();
  for (const name of ['1.jpg', '2.jpg']) await writePhoto(folder.file(name));
  await using running = await launchWithFolder(folder.path);
  const { page } = running;
  await page.evaluate('vexaAPI.trashSetEnabled(true)');
  await setStore(page, { multiWindowEnabled: true, trashEnabled: true });
  const preview = await openPreviewWindow(running, '1.jpg');
  await shownPicture(preview, '1.jpg').waitFor();
  const discard = async (name: string) => {
    await card(page, name).click({ button: 'right' });
    await page.getByRole('menuitem', { name: 'Move to Trash' }).click();
    await page.getByRole('dialog').getByRole('button', { name: 'Move to Trash' }).click();
  };

  // The editor is open on the very still that is thrown away, and the preview has to leave it for
  // 2.jpg.
  await preview.getByRole('button', { name: 'Edit', exact: true }).click();
  await discard('1.jpg');
  await shownPicture(preview, '2.jpg').waitFor();
  await preview.keyboard.press('4');
  await expect.poll(() => card(page, '2.jpg').innerText()).toContain('★★★★');
  expect(await card(page, '2.jpg').getAttribute('data-current')).toBe('true');

  // No still is left to go on to. The preview keeps 2.jpg and can rate it with 5, but has no Edit
  // button for it any more.
  await discard('2.jpg');
  await card(page, '2.jpg').waitFor({ state: 'detached' });
  await preview.keyboard.press('5');
  await page.getByRole('button', { name: 'Trash 2' }).click();
  await expect.poll(() => card(page, '2.jpg').innerText()).toContain('★★★★★');
  expect(await shownPicture(preview, '2.jpg').isVisible()).toBe(true);
  expect(await preview.getByRole('button', { name: 'Edit', exact: true }).count()).toBe(0);
  expect(await preview.getByRole('button', { name: '5 ★', pressed: true }).isVisible()).toBe(true);
});

it('leaves it to the main window to draw the edits for which it had no time before it closed', async () => {
  using folder = photoFolder();
  for (const name of ['1.jpg', '2.jpg']) await writePhoto(folder.file(name));
  await using running = await launchWithFolder(folder.path);
  const { app, page } = running;
  await setStore(page, { multiWindowEnabled: true });
  const preview = await openPreviewWindow(running, '1.jpg');
  await shownPicture(preview, '1.jpg').waitFor();
  await preview.keyboard.press('ControlOrMeta+e');
  await editorReady(preview, '1.jpg');
  const exposure = preview.locator('[data-slider="exposure"] input');
  await exposure.fill('1');
  // With the focus left in the input, ArrowRight would go to the slider and not to the window.
  await exposure.blur();
  await preview.keyboard.press('ArrowRight');
  const saved = () => preview.evaluate('__kivoFileStore.getState().editedFilePaths.size');
  // The short interval notices the stored edit at once, so that the window can be destroyed before
  // it has drawn the picture.
  await expect.poll(saved, { interval: 10 }).toBe(1);
  // destroy ends a window without its close and unload events, which gives the preview no chance
  // to finish its work.
  await app.evaluate(({ BrowserWindow }) =>
    BrowserWindow.getAllWindows()
      .find(({ webContents }) => webContents.getURL().includes('preview.html'))
      ?.destroy(),
  );
  const picture = () =>
    page.evaluate(`vexaAPI.exportGetEditedPreview(${JSON.stringify(folder.file('1.jpg'))})`);
  await expect.poll(picture).toMatchObject({ ok: true, hasThumbnail: true });
});
