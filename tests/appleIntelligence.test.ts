import { readdirSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { describe, expect, it } from 'vitest';
import { startBrimloreServer } from '../main/critique/testing/brimloreServer.ts';
import {
  canUseStandInHelpers,
  EXAMPLE_CRITIQUE,
  installStandInHelpers,
} from '../main/helperBridge/testing/standInHelpers.ts';
import { openEditor } from './support/editor.ts';
import { launchAsMac } from './support/mac.ts';
import { card, openViewer, photoFolder, setStore, shownPicture, writePhoto } from './support/viewer.ts';

describe.runIf(canUseStandInHelpers)('on a Mac', () => {
  it('analyses the library after a scan, and narrows the grid to chosen tags', async () => {
    // What `using` declares is disposed of in reverse order, so the application goes before the
    // folders that it works in.
    using photos = photoFolder();
    using programs = photoFolder();
    for (const name of ['a.jpg', 'b.jpg']) await writePhoto(photos.file(name));
    const helpers = installStandInHelpers(programs.path);
    await using running = await launchAsMac(photos.path, helpers.folder);
    const { page } = running;
    const thumbnailOfA = () =>
      page.evaluate(`__kivoFileStore.getState().thumbPathMap.get(${JSON.stringify(photos.file('a.jpg'))})`);
    // The first prepared answer is tied to the path of this thumbnail, so the path has to be known
    // before the answers are given.
    await expect.poll(thumbnailOfA).toBeTruthy();
    helpers.follow(
      {
        command: 'analyze-image',
        about: String(await thumbnailOfA()),
        data: { sceneTypes: ['beach', 'sky'] },
      },
      { command: 'analyze-image', data: { sceneTypes: ['sky', 'forest'] } },
      { command: 'translate-keywords', data: { beach: '砂浜', sky: '空' } },
    );
    // Scans once more, now that the answers are ready. Both pictures get "sky", only a.jpg gets
    // "beach" and only b.jpg gets "forest", which the counts on the buttons below repeat.
    await page.evaluate(`vexaAPI.scanFoldersDelta([${JSON.stringify(photos.path)}])`);
    await expect.poll(() => page.evaluate('vexaAPI.aiGetAllAnalysis()')).toHaveLength(2);

    const button = (name: string | RegExp) => page.getByRole('button', { name });
    await button('AI Assistant (macOS Tahoe)').click();
    await page.getByLabel("Don't show again").check();
    await button('Continue').click();
    // Either tag is enough at first: sky or beach fits both pictures. With AND, only a.jpg has the
    // two, so b.jpg leaves the grid.
    await button('空 / sky 2').click();
    await button('砂浜 / beach 1').click();
    await button('Show 2 clips').waitFor();
    await page.getByRole('button', { name: 'AND', exact: true }).click();
    await button('Show 1 clips').click();
    await card(page, 'b.jpg').waitFor({ state: 'detached' });

    await button('AI Assistant (macOS Tahoe)').click();
    await card(page, 'b.jpg').waitFor();
    // "forest" has no translation, so its button shows the English word alone.
    await button('forest 1').click();
    // The search has to find a tag by its translation as well. Forest and beach share no picture,
    // so nothing is left to show.
    await page.getByPlaceholder('Search tags...').fill('砂');
    await button('砂浜 / beach 1').click();
    await expect.poll(() => button('Show 0 clips').isDisabled()).toBe(true);
  });

  it('critiques a still, hands the critique on, and deletes it', async () => {
    using photos = photoFolder();
    using programs = photoFolder();
    using brimlore = await startBrimloreServer();
    for (const name of ['a.jpg', 'b.jpg']) await writePhoto(photos.file(name), { width: 1200, height: 600 });
    const helpers = installStandInHelpers(programs.path);
    // The helper holds its answer back until `release`, which gives the test time to move on to
    // another picture.
    helpers.follow({ command: 'critique-photo', acts: 'waits', data: EXAMPLE_CRITIQUE });
    await using running = await launchAsMac(photos.path, helpers.folder);
    const { page } = running;
    const button = (name: string) => page.getByRole('button', { name, exact: true });

    await running.clickMenuItem('onOpenSettings');
    await page.getByRole('switch', { name: 'Brimlore Integration' }).click();
    await page.getByLabel('Brimlore URL').fill(brimlore.url);
    await page.getByLabel('API Token').fill('very-secret-token');
    await button('Check Connection').click();
    await page.getByText('Connected', { exact: true }).waitFor();
    await page.keyboard.press('Escape');

    await card(page, 'a.jpg').click();
    await page.getByText('Open preview to create').waitFor();
    await setStore(page, { initialPreviewZoomMode: 'fixed' });
    await openViewer(page, 'a.jpg');
    await button('Run Original Critique').click();
    // The critique of a.jpg ends while b.jpg is shown. It must be stored, but must not open its
    // dialog over the other picture, which can still be critiqued itself.
    await page.keyboard.press('ArrowRight');
    await shownPicture(page, 'b.jpg').waitFor();
    helpers.release();
    await expect.poll(() => page.evaluate('__kivoFileStore.getState().critiquedFilePaths.size')).toBe(1);
    await button('Run Original Critique').waitFor();
    expect(await page.getByRole('dialog', { name: 'Critique' }).count()).toBe(0);

    // This critique is for b.jpg. It is deleted again below, so that a.jpg is the only picture
    // with one when the grid is filtered.
    await button('Run Original Critique').click();
    await page.getByText('Apple Aesthetic: 0.50 / 1.00 | Horizon: -1.3°').waitFor();
    await page.getByText('— not generated').waitFor();
    await button('Copy Text').click();
    // The click returns before the clipboard is filled, hence the polling.
    await expect.poll(() => running.app.evaluate(({ clipboard }) => clipboard.readText())).toBe('# Calm');
    await button('Copy Image with Critique').click();
    await expect.poll(() => running.app.evaluate(({ clipboard }) => clipboard.has('image/png'))).toBe(true);
    await button('Send to Brimlore').click();
    // While no request has arrived, this gives undefined and the poll goes on.
    await expect.poll(() => brimlore.received.at(-1)?.authorization).toBe('Bearer very-secret-token');
    await button('Delete Original').click();
    await button('Delete').click();
    await button('Run Original Critique').waitFor();
    await page.keyboard.press('Escape');

    await page.locator('[data-tone="emerald"]', { hasText: 'Critique' }).click();
    await card(page, 'b.jpg').waitFor({ state: 'detached' });
    await card(page, 'a.jpg').click({ button: 'right' });
    // With the filter on, a picture that loses its critique has to leave the grid.
    await page.getByRole('menuitem', { name: 'Delete Critique' }).click();
    await button('Delete').click();
    await card(page, 'a.jpg').waitFor({ state: 'detached' });

    // Without the filter a.jpg is back in the grid, from where the editor opens it.
    await page.getByRole('button', { name: 'Clear', exact: true }).click();
    await openEditor(page, 'a.jpg');
    await button('Run Edited Critique').click();
    await button('Delete Edited').waitFor();

    // Looks through the database, its write-ahead log and the log files. Latin-1 turns each byte
    // into one character, so binary files can be searched as text.
    const stored = readdirSync(running.userData, { recursive: true, encoding: 'utf8' })
      .filter((name) => /\.(db|db-wal|log)$/.test(name))
      .map((name) => readFileSync(path.join(running.userData, name), 'latin1'));
    // Finding the setting's name shows that the right files were read. Without this, the next
    // check would also pass on no files at all.
    expect(stored.join()).toContain('brimlore_api_token');
    expect(stored.join()).not.toContain('very-secret-token');
  });

  it('says so where the helpers are missing', async () => {
    using photos = photoFolder();
    await writePhoto(photos.file('a.jpg'));
    // The photo folder stands in as the helpers' folder, and holds no helper.
    await using running = await launchAsMac(photos.path, photos.path);
    const { page } = running;
    expect(await page.getByRole('button', { name: /AI helper, which is not installed/ }).isDisabled()).toBe(
      true,
    );
    await running.clickMenuItem('onOpenSettings');
    await page.getByRole('button', { name: 'Delete All Kivoma iCloud Data' }).scrollIntoViewIfNeeded();
    await page.getByRole('button', { name: 'Delete All Kivoma iCloud Data' }).click();
    await page.getByRole('button', { name: 'Delete', exact: true }).click();
    // The deletion needs a helper too, so its failure has to reach the user as a message.
    await page.getByText('CloudKit bridge is not available').waitFor();
  });
});
