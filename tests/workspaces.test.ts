/*
 * Drives the real application through two launches that share one user data folder. The first
 * saves a workspace from the window's bounds, renames it, loads it after the window has moved, and
 * ends with the window maximized. The second expects those maximized bounds at the start, and the
 * workspace's bounds once the window is restored. The steps build on each other, so their order
 * matters.
 */
import { expect, it } from 'vitest';
import { makeTemporaryFolder } from '../common/testing/temporaryFolder.ts';
import { type Launched, launchApplication } from './support/launchApplication.ts';
import { setStore } from './support/viewer.ts';

const userData = makeTemporaryFolder();

const windowBounds = ({ app }: Launched) =>
  app.evaluate(({ BrowserWindow }) => BrowserWindow.getAllWindows()[0]?.getBounds());
/**
 * The callback runs in Electron's main process and can't see variables of this file, so the bounds
 * travel as an argument.
 */
const move = ({ app }: Launched, wanted: { x: number; y: number; width: number; height: number }) =>
  app.evaluate(({ BrowserWindow }, bounds) => BrowserWindow.getAllWindows()[0]?.setBounds(bounds), wanted);

/** A long time limit, since the machine may be busy. */
const eventually = (value: () => unknown) => expect.poll(value, { timeout: 30_000 });

/**
 * Looks one level below the menu bar. If the item is missing, nothing is clicked and no error is
 * thrown; the test then fails where it waits for the dialog.
 */
async function openWorkspaces({ app, page }: Launched) {
  await app.evaluate(({ Menu }) =>
    Menu.getApplicationMenu()
      ?.items.flatMap(({ submenu }) => submenu?.items ?? [])
      .find(({ label }) => label === 'Workspaces...')
      ?.click(),
  );
  // A locator is looked up at each use, so this returns before the dialog is there, and can count
  // 0 once it has closed.
  return page.getByRole('dialog', { name: 'Manage Workspaces' });
}

it('puts the main window back where a workspace has it, and where the last session left it', async () => {
  const saved = { x: 120, y: 80, width: 1000, height: 700 };
  let whileMaximized: typeof saved | undefined;
  {
    // Disposed of at the end of the block, and awaited, before the second launch uses the same
    // folder.
    await using running = await launchApplication({ userData });
    const { app, page } = running;
    await page.locator('main').waitFor();
    await page.evaluate('vexaAPI.saveUiState({ restoreLastSession: true })');
    await move(running, saved);

    await openWorkspaces(running);
    await page.getByText('Workspaces require Multi-Window mode').waitFor();
    await page.keyboard.press('Escape');
    // Until this is set, the menu item leads only to the notice awaited above.
    await setStore(page, { multiWindowEnabled: true });
    const dialog = await openWorkspaces(running);
    const name = dialog.getByRole('textbox', { name: 'Workspace name' });
    await name.fill(' Culling ');
    await name.press('Enter');
    await eventually(() => name.inputValue()).toBe('');

    // Enter and leaving the field would both send the new name.
    await page.evaluate('globalThis.changes = 0; vexaAPI.onWorkspaceChanged(() => { changes++ })');
    await dialog.getByRole('button', { name: 'Rename' }).click();
    await dialog.getByRole('textbox', { name: 'Rename' }).fill('First look');
    await page.keyboard.press('Enter');
    await dialog.getByText('First look').waitFor();
    expect(await page.evaluate('changes')).toBe(1);

    // All four numbers differ from the saved ones, so only loading the workspace can bring those
    // back.
    await move(running, { x: 300, y: 200, width: 900, height: 650 });
    await dialog.getByRole('button', { name: 'Load' }).click();
    await eventually(() => windowBounds(running)).toEqual(saved);
    await eventually(() => dialog.count()).toBe(0);

    await app.evaluate(({ BrowserWindow }) => BrowserWindow.getAllWindows()[0]?.maximize());
    // Maximizing may take a while, so the bounds are read only once they have changed.
    await eventually(() => windowBounds(running)).not.toEqual(saved);
    whileMaximized = await windowBounds(running);
  }
  await using again = await launchApplication({ userData });
  await eventually(() => windowBounds(again)).toEqual(whileMaximized);
  await again.app.evaluate(({ BrowserWindow }) => BrowserWindow.getAllWindows()[0]?.restore());
  // The normal bounds must have outlived the restart along with the maximized ones.
  await eventually(() => windowBounds(again)).toEqual(saved);
  await again.page.getByRole('button', { name: 'Cycle Workspace' }).waitFor();
});
