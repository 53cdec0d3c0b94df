import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import path from 'node:path';
import { text } from 'node:stream/consumers';

import Database from 'better-sqlite3';
import { delay } from 'es-toolkit';
import { beforeEach, describe, expect, it } from 'vitest';
import { contract } from '../bridge/contract/index.ts';
import { makeTemporaryFolder } from '../common/testing/temporaryFolder.ts';
import { type Launched, launchApplication } from './support/launchApplication.ts';
import { startRemoteServer } from './support/remoteServer.ts';
import { project, shellArguments, shellProgram } from './support/shell.ts';

let userData: string;
let library: string;
beforeEach(() => {
  userData = makeTemporaryFolder();
  mkdirSync(path.join(userData, 'cache'));
  library = path.join(userData, 'cache/cache.db');
});

const start = (...dialogAnswers: number[]) => launchApplication({ userData, dialogAnswers });

/** Starts the application without driving it, for a start that ends by itself. */
async function startThatEnds(...dialogAnswers: number[]) {
  const env = { ...process.env, KIVOMA_DIALOG_ANSWERS: JSON.stringify(dialogAnswers) };
  const application = spawn(shellProgram, [...shellArguments, project, `--user-data-dir=${userData}`], {
    env,
  });
  const [[exitCode], said] = await Promise.all([once(application, 'exit'), text(application.stderr)]);
  return { exitCode, said };
}

const events = () =>
  readFileSync(path.join(userData, 'process-monitor.log'), 'utf8')
    .trim()
    .split('\n')
    .map((line) => JSON.parse(line).event);

/** A system maximises and minimises a window in its own time. */
const isInState = ({ app }: Launched, state: 'isMaximized' | 'isMinimized') =>
  app.evaluate(({ BrowserWindow }, name) => BrowserWindow.getAllWindows()[0]?.[name](), state);

const mainBounds = ({ app }: Launched) =>
  app.evaluate(({ BrowserWindow }) => BrowserWindow.getAllWindows()[0]?.getBounds());

describe('the application', () => {
  it('gives its page every method, and opens where it was closed', async () => {
    const bounds = { x: 120, y: 80, width: 1000, height: 700 };
    {
      await using running = await start();
      expect(
        await running.page.evaluate(
          () =>
            Object.values(Reflect.get(globalThis, 'vexaAPI')).filter((method) => typeof method === 'function')
              .length,
        ),
      ).toBe(Object.keys(contract).length);
      expect(await mainBounds(running)).toMatchObject({ width: 1400, height: 900 });
      await running.app.evaluate(
        ({ BrowserWindow }, wanted) => BrowserWindow.getAllWindows()[0]?.setBounds(wanted),
        bounds,
      );
    }
    {
      await using again = await start();
      expect(await mainBounds(again)).toEqual(bounds);
      await again.app.evaluate(({ BrowserWindow }) => BrowserWindow.getAllWindows()[0]?.maximize());
      await expect.poll(() => isInState(again, 'isMaximized')).toBe(true);
    }
    await using maximized = await start();
    const state = () =>
      maximized.app.evaluate(({ BrowserWindow }) => {
        const [window] = BrowserWindow.getAllWindows();
        return [window?.isVisible(), window?.isMaximized(), window?.getNormalBounds()];
      });
    await expect.poll(state).toEqual([true, true, bounds]);
  });

  it.skipIf(process.platform !== 'linux')('decodes pictures on every core', async () => {
    await using running = await start();
    const threads = `/proc/${running.app.process().pid}/task`;
    const names = () =>
      readdirSync(threads).map((id) => readFileSync(`${threads}/${id}/comm`, 'utf8').trim());
    await expect
      .poll(() => names().filter((name) => name === 'libuv-worker').length)
      .toBeGreaterThanOrEqual(availableParallelism());
  });

  const ends = [
    'the end of a Windows session',
    ...(process.platform === 'linux' ? ['a shutdown of Linux'] : []),
  ];
  it.each(ends)('holds up %s until it has quit in order, without a question', async (end) => {
    const { app, page } = await start();
    const ended = once(app.process(), 'exit');
    await page.getByRole('button', { name: 'Add Folder' }).first().waitFor();
    await page.evaluate('__kivoFileStore.setState({ exportQueueProcessing: true })');
    const isHeld = await app.evaluate(({ BrowserWindow, powerMonitor }, name) => {
      const [source, event] = name.includes('Windows')
        ? [BrowserWindow.getAllWindows()[0], 'query-session-end']
        : [powerMonitor, 'shutdown'];
      const request = new Event(event, { cancelable: true });
      (source as NodeJS.EventEmitter).emit(event, request);
      return request.defaultPrevented;
    }, end);
    expect(isHeld).toBe(true);
    await expect.poll(events).toContain('before-quit');
    await app.close();
    await ended;
  });

  it("keeps Chromium's files apart from the library, with the key that an earlier version had", async () => {
    writeFileSync(path.join(userData, 'Local State'), '{"kept":true}');
    await using running = await start();
    const folder = await running.app.evaluate(({ app }) => app.getPath('sessionData'));
    expect(folder).toBe(path.join(userData, 'chromium'));
    expect(JSON.parse(readFileSync(path.join(folder, 'Local State'), 'utf8'))).toMatchObject({ kept: true });
  });

  it('comes forward when it is started a second time', async () => {
    await using running = await start();
    const isMinimized = () => isInState(running, 'isMinimized');
    await running.app.evaluate(({ BrowserWindow }) => BrowserWindow.getAllWindows()[0]?.minimize());
    await expect.poll(isMinimized).toBe(true);

    expect(await startThatEnds()).toMatchObject({ exitCode: 0 });
    await expect.poll(isMinimized).toBe(false);
  });

  it('ends ten seconds after its window was closed when the page hangs', async () => {
    const { app, page } = await start();
    const ended = once(app.process(), 'exit');
    // The page answers this call before it hangs.
    await page.evaluate(() => {
      setTimeout(() => {
        for (;;);
      });
    });
    const begin = performance.now();
    await app.evaluate(({ BrowserWindow }) => BrowserWindow.getAllWindows()[0]?.close());
    expect(await ended).toEqual([0, null]);
    expect(performance.now() - begin).toBeGreaterThan(10_000);
  });

  it('opens web links outside, and its page goes nowhere else', async () => {
    await using running = await start();
    await running.app.evaluate(({ shell }) => {
      const opened: string[] = [];
      Object.assign(shell, { opened, openExternal: async (address: string) => opened.push(address) });
    });
    const before = running.page.url();
    await running.page.evaluate(`
      open('file:///etc/passwd');
      open('https://example.org/manual');
      location.href = 'https://example.org/';`);
    const opened = () => running.app.evaluate(({ shell }) => Reflect.get(shell, 'opened'));
    await expect.poll(opened).toEqual(['https://example.org/manual']);
    expect(running.page.url()).toBe(before);
  });

  it('lets its page copy text, and use neither camera nor location', async () => {
    await using running = await start();
    const stateOf = (name: string) =>
      running.page.evaluate(`navigator.permissions.query({ name: '${name}' }).then(({ state }) => state)`);
    expect([await stateOf('clipboard-write'), await stateOf('camera'), await stateOf('geolocation')]).toEqual(
      ['granted', 'denied', 'denied'],
    );
  });

  it('says that the library is damaged, and ends with an error', async () => {
    const content = 'not a database'.repeat(100);
    writeFileSync(library, content);
    const { exitCode, said } = await startThatEnds();
    expect(exitCode).toBe(1);
    expect(said).toContain(library);
    expect(readFileSync(library, 'utf8')).toBe(content);
  });

  it('says so also when the damage shows only as a window loads the library', async () => {
    await (await start()).quit();
    const db = new Database(library);
    const page = db.prepare("SELECT rootpage FROM sqlite_schema WHERE name = 'files'").pluck().get();
    const size = db.pragma('page_size', { simple: true });
    db.close();
    const content = readFileSync(library);
    writeFileSync(
      library,
      content.fill(0xab, (Number(page) - 1) * Number(size), Number(page) * Number(size)),
    );

    const { said } = await startThatEnds();
    expect(said).toContain(`${library}\n\nOpen the app again to go on with its copy`);
    await using running = await start(0);
    await expect
      .poll(running.shownDialogs)
      .toMatchObject([{ options: { message: expect.stringContaining('goes on with its copy') } }]);
  });

  it('says that another program holds the library, and ends with an error', async () => {
    const other = new Database(library);
    other.exec('BEGIN IMMEDIATE');
    const { exitCode, said } = await startThatEnds();
    other.close();
    expect(exitCode).toBe(1);
    expect(said).toContain('Another program is using the library');
  });

  it('says that its folder can not be written, and ends with an error', async () => {
    rmSync(userData, { recursive: true });
    writeFileSync(userData, 'a file in its place');
    const { exitCode, said } = await startThatEnds();
    expect(exitCode).toBe(1);
    expect(said).toContain('Cannot Save Data');
  });

  it('quits also when its library can no longer be written', async () => {
    const { quit } = await start();
    const db = new Database(library);
    db.exec('DROP TABLE settings');
    db.close();
    await quit();
  });

  it('brings the library of an old version forward only when the user agrees', async () => {
    const db = new Database(library);
    db.exec(`
      CREATE TABLE folders (id INTEGER PRIMARY KEY, folderPath TEXT NOT NULL UNIQUE, addedAt INTEGER NOT NULL);
      INSERT INTO folders VALUES (1, '/photos', 1)`);
    db.close();
    const before = readFileSync(library);
    expect(await startThatEnds(1)).toMatchObject({ exitCode: 0 });
    expect(readFileSync(library)).toEqual(before);

    await (await start(0)).quit();
    const setting = new Database(library).prepare('SELECT value FROM settings WHERE key = ?').pluck();
    expect(setting.get('initial300MigrationAccepted')).toBe('true');
  });

  it('goes on with everything when its user calls a quit off, and asks again at the next', async () => {
    const { app, page } = await start();
    const ended = once(app.process(), 'exit');
    const quit = () => app.evaluate((electron) => electron.app.quit());
    const question = page.getByRole('dialog', { name: 'export(s) are not finished' });
    await page.getByRole('button', { name: 'Add Folder' }).first().waitFor();
    await startRemoteServer(page);
    await page.evaluate('__kivoFileStore.setState({ exportQueueProcessing: true })');
    await quit();
    await question.waitFor();
    await page.keyboard.press('Escape');
    await question.waitFor({ state: 'detached' });
    expect(await page.evaluate('vexaAPI.remoteWebStatus()')).toMatchObject({ running: true });
    await quit();
    const closeNow = page.getByRole('button', { name: 'Close Now' });
    await closeNow.waitFor();
    // The page can be gone before the click has returned.
    closeNow.click().catch(() => {});
    expect(await ended).toEqual([0, null]);
  });

  it('quits also when a page was reloaded after it had held up an earlier quit', async () => {
    const { app, page, answerDialogs } = await start();
    const ended = once(app.process(), 'exit');
    const quit = () => app.evaluate((electron) => electron.app.quit());
    await answerDialogs('Reload');
    // Its library is there by then.
    await page.getByRole('button', { name: 'Add Folder' }).first().waitFor();
    await page.evaluate('__kivoFileStore.setState({ exportQueueProcessing: true })');
    await quit();
    await page.getByRole('dialog').waitFor();
    // By then a window that didn't ask its user would have been closed.
    await delay(11_000);
    await app.evaluate(({ BrowserWindow }) =>
      BrowserWindow.getAllWindows()[0]?.webContents.forcefullyCrashRenderer(),
    );
    await expect.poll(() => events().filter((event) => event === 'did-finish-load')).toHaveLength(2);
    await quit();
    expect(await ended).toEqual([0, null]);
  });

  it('quits also when a page that was to finish first could not be drawn, and was reloaded', async () => {
    const { app, page } = await start();
    const ended = once(app.process(), 'exit');
    const quit = () => app.evaluate((electron) => electron.app.quit());
    await page.getByRole('button', { name: 'Add Folder' }).first().waitFor();
    await page.evaluate('__kivoFileStore.setState({ exportQueueProcessing: true })');
    await quit();
    await page.getByRole('button', { name: 'Finish' }).click();
    await page.evaluate('__kivoFileStore.setState({ currentFolders: [null] })');
    await page.getByRole('button', { name: 'Reload' }).click();
    await page.getByRole('button', { name: 'Add Folder' }).first().waitFor();
    await quit();
    expect(await ended).toEqual([0, null]);
  });

  it('offers to reload a page whose process has ended, and keeps the window', async () => {
    await using running = await start();
    await running.answerDialogs('Reload');
    await expect.poll(events).toContain('did-finish-load');
    await running.app.evaluate(({ BrowserWindow }) =>
      BrowserWindow.getAllWindows()[0]?.webContents.forcefullyCrashRenderer(),
    );
    await expect.poll(events).toEqual(expect.arrayContaining(['render-process-gone', 'pid-untracked']));
    await expect.poll(() => events().filter((event) => event === 'did-finish-load')).toHaveLength(2);
    expect(await running.shownDialogs()).toHaveLength(1);
  });
});
