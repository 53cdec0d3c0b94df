/*
 * Drives a small application inside the shell from both sides: `app.evaluate` runs code in its
 * main process, `page.evaluate` runs code in its page, and the tests compare what has crossed
 * between them. The tests of the first group share one launched application, so its menu, window
 * handler and pushed values carry over from one to the next. Those of the second group start their
 * own, since they end it, kill it or make its start fail.
 */
import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { readdirSync, rmSync } from 'node:fs';
import { request } from 'node:http';
import path from 'node:path';
import { text } from 'node:stream/consumers';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { makeTemporaryFolder } from '../common/testing/temporaryFolder.ts';
import { type Launched, launchApplication } from '../tests/support/launchApplication.ts';
import type { PageApi } from './page/pageApi.ts';

/** What test-app/preload.cjs and page.js put into the page. */
interface TestWindow {
  readonly __localShell: PageApi;
  readonly bridge: {
    ask(channel: string, ...sent: unknown[]): Promise<unknown>;
    send(channel: string, ...sent: unknown[]): void;
  };
  readonly pushed: unknown[];
}
declare const window: TestWindow;

const application = path.join(import.meta.dirname, 'test-app');
/**
 * `more` is spread last, so a test can add an environment or replace the application.
 */
const start = (more = {}) => launchApplication({ application, ...more });

/**
 * The function runs in the page and can't see variables of the test, so the channel and the values
 * travel as its one argument.
 */
const ask = (page: Page, channel: string, ...sent: unknown[]) =>
  page.evaluate(([name, values]) => window.bridge.ask(name, ...values), [channel, sent] as const);

describe('an application', () => {
  let running: Launched;
  beforeAll(async () => {
    running = await start();
  });
  afterAll(() => running.quit());

  it('answers the requests of a page, with every kind of value', async () => {
    const { page } = running;
    expect(await ask(page, 'add', 2, 3)).toBe(5);
    // The handler is told the scheme's own address, not the loopback address under which the page
    // was loaded.
    expect(await ask(page, 'who')).toEqual({ id: 1, url: 'kivoma-app://app/page.html' });

    // The comparison runs in the page, so that only the bridge converts the values; a result of
    // `evaluate` would pass through Playwright's conversion as well.
    const differences = await page.evaluate(async () => {
      // `marked` is plain data that merely looks like a tagged date, and must come back as the
      // same plain object.
      const values = {
        nothing: [undefined, null, Number.NaN, -0, 10n],
        marked: { $: 'Date', value: 1 },
        when: new Date(5),
        map: new Map([['a', new Set([1])]]),
        bytes: new Uint8Array([1, 2, 250]),
        floats: new Float32Array([0.5, -1]),
      };
      const back = (await window.bridge.ask('echo', values)) as typeof values;
      // `Object.is` tells -0 from 0 and finds NaN equal to itself; `===` does neither.
      return [
        back.nothing.length === 5 && back.nothing.every((value, at) => Object.is(value, values.nothing[at])),
        back.marked.$ === 'Date' && back.marked.value === 1,
        back.when.getTime() === 5,
        back.map.get('a')?.has(1),
        back.bytes.join() === '1,2,250' && back.bytes.buffer.byteLength === 3,
        back.floats instanceof Float32Array && back.floats.join() === '0.5,-1',
      ];
    });
    expect(differences).toEqual([true, true, true, true, true, true]);
  });

  it('sends the whole buffer behind a view, and refuses what Electron would spoil or choke on', async () => {
    const { app, page } = running;
    // The first view shows two elements, but its buffer holds four of two bytes each, hence the 8
    // below. By the same rule the last refused value is too large: it shows one byte of a buffer
    // of 2 ** 26 + 1.
    const outcomes = await page.evaluate(`(async () => {
      const echo = async (value) => bridge.ask('echo', value);
      const view = await echo(new Uint16Array([1, 2, 3, 4]).subarray(1, 3));
      const refused = [{ run() {} }, [new (class Edit {})()], new Uint8Array(2 ** 26 + 1).subarray(0, 1)];
      const reasons = await Promise.all(refused.map((value) => echo(value).catch(({ message }) => message)));
      return [view.join(), view.buffer.byteLength, ...reasons];
    })()`);
    const reasons = ['a function', 'an instance of Edit', 'more than a message may have'];
    expect(outcomes).toEqual(['2,3', 8, ...reasons.map((reason) => expect.stringContaining(reason))]);
    // The limit holds towards the page, too, and the failure of `send` is what rejects this call.
    const pushLongText = app.evaluate(({ BrowserWindow }) =>
      BrowserWindow.getAllWindows()[0]?.webContents.send('pushed', 'a'.repeat(2 ** 26)),
    );
    await expect(pushLongText).rejects.toThrow('more than a message may have');
  });

  it('reports to a page why its request failed', async () => {
    const failure = (channel: string) =>
      running.page.evaluate((name) => window.bridge.ask(name).catch(({ message }) => message), channel);
    // `answerRequest` puts its own words before the error turned into text, which brings along the
    // second "Error:".
    expect(await failure('fail')).toBe("Error invoking remote method 'fail': Error: no such picture");
    expect(await failure('nobody')).toContain("No handler registered for 'nobody'");
  });

  it('keeps the order of pushes, whatever their size', async () => {
    const { app, page } = running;
    await app.evaluate(({ BrowserWindow }) => {
      const [opened] = BrowserWindow.getAllWindows();
      // Numbers 0, 50, 100 and 150 go as arrays of five million bytes, the others as bare numbers.
      // A small push that overtook a large one would show up as a wrong order.
      for (let number = 0; number < 200; number++)
        opened?.webContents.send('pushed', number % 50 ? number : new Uint8Array(5e6).fill(number));
    });
    // The count must be exactly 200, so this also relies on no earlier test having left a value in
    // `pushed`.
    await page.waitForFunction(() => window.pushed.length === 200);
    // Each large array is reduced to its last byte, which is its number; 150 still fits into a
    // byte.
    const numbers = await page.evaluate(() =>
      window.pushed.map((value) => (value instanceof Uint8Array ? value.at(-1) : value)),
    );
    expect(numbers).toEqual(Array.from({ length: 200 }, (_, number) => number));
  });

  it('serves parts of a file through a scheme, to its own pages only', async () => {
    const address = await running.page.evaluate(() => `${window.__localShell.mediaBase}numbers`);
    const part = await running.page.evaluate(async (url) => {
      const response = await fetch(url, { headers: { range: 'bytes=10-12' } });
      return [response.status, ...new Uint8Array(await response.arrayBuffer())];
    }, address);
    // Both ends of a range count, so 10-12 yields three bytes.
    expect(part).toEqual([206, 10, 11, 12]);

    const { host, port, pathname } = new URL(address);
    // A request without an origin is answered as long as its host is right. The next one has the
    // right host but a foreign origin; the last one asks for the bare address, from which
    // `serviceAskedFor` takes the name "127", and that leads to no matching origin.
    expect(await statusOf(port, pathname, { host })).toBe(200);
    expect(await statusOf(port, pathname, { host, origin: 'https://example.org' })).toBe(403);
    expect(await statusOf(port, pathname, { host: `127.0.0.1:${port}` })).toBe(403);
  });

  it('lets a page neither leave nor open windows', async () => {
    const { app, page } = running;
    const address = page.url();
    await app.evaluate(({ BrowserWindow }) => {
      BrowserWindow.getAllWindows()[0]?.webContents.setWindowOpenHandler(({ url }) => {
        console.log(`asked for ${url}`);
        return { action: 'deny' };
      });
    });
    // The wait begins before the clicks, or the message could be missed. As it takes the first
    // message, the click on `#outside` must not have asked the handler.
    const asked = app.waitForEvent('console');
    await page.click('#outside');
    await page.click('#new-window');
    expect((await asked).text()).toBe('asked for https://example.org/new');
    expect(page.url()).toBe(address);
    expect(app.windows()).toHaveLength(1);
  });

  it('shows its theme to the pages', async () => {
    const { app, page } = running;
    const background = () => page.evaluate('getComputedStyle(document.body).backgroundColor');
    for (const [theme, color] of [
      ['dark', 'rgb(28, 28, 30)'],
      ['light', 'rgb(242, 242, 244)'],
    ] as const) {
      await app.evaluate(({ nativeTheme }, source) => {
        nativeTheme.themeSource = source;
      }, theme);
      // The new theme reaches the page some time after the assignment, so the color is polled.
      await expect.poll(background).toBe(color);
    }
  });

  it('chooses menu items by their keys, unless the page has handled them', async () => {
    const { app, page } = running;
    await app.evaluate(({ Menu }) => {
      const chosen: string[] = [];
      const item = (id: string, accelerator: string) => ({ id, accelerator, click: () => chosen.push(id) });
      const submenu = [item('settings', 'Ctrl+,'), item('save', 'CmdOrCtrl+Shift+S'), item('full', 'F11')];
      Menu.setApplicationMenu(Menu.buildFromTemplate([{ label: 'File', submenu }]));
      // Kept as a global of the main process, where the later calls of `evaluate` can find it.
      Object.assign(globalThis, { chosen });
    });
    await page.evaluate(
      "addEventListener('keydown', (event) => event.key === 'F11' && event.preventDefault())",
    );
    // Only the first and the last press choose something: Control+s lacks the Shift that "save"
    // wants, and the listener above has handled F11.
    for (const keys of ['Control+,', 'Control+s', 'F11', 'Control+Shift+S']) await page.keyboard.press(keys);
    const chosen = () => app.evaluate(() => Reflect.get(globalThis, 'chosen'));
    await expect.poll(chosen).toEqual(['settings', 'save']);
    // Chosen by its id, the item acts even though the page claims its key.
    await running.clickMenuItem('full');
    expect(await chosen()).toEqual(['settings', 'save', 'full']);
  });

  it('answers dialogs from a list and fails those without an answer', async () => {
    const { app } = running;
    // Answers are used up in this order: a path for the open dialog, the label of a button, which
    // becomes its index 1, and null for a canceled dialog.
    await running.answerDialogs(['/pictures/a.nef'], 'Keep', null);
    const answers = await app.evaluate(async ({ dialog }) => [
      await dialog.showOpenDialog({ title: 'Choose' }),
      await dialog.showMessageBox({ message: 'Delete?', buttons: ['Delete', 'Keep'] }),
      await dialog.showSaveDialog({}),
    ]);
    expect(answers).toMatchObject([
      { canceled: false, filePaths: ['/pictures/a.nef'] },
      { response: 1 },
      { canceled: true },
    ]);
    expect((await running.shownDialogs()).map(({ options }) => options.title ?? options.message)).toEqual([
      'Choose',
      'Delete?',
      undefined,
    ]);
    // The list is empty by now, so one more dialog fails with its message instead of waiting for
    // somebody.
    await expect(
      app.evaluate(({ dialog }) => dialog.showMessageBox({ message: 'And now?' })),
    ).rejects.toThrow('And now?');
  });

  it('says how the process of a page has ended, and loads the page again', async () => {
    const { app } = running;
    const found = await app.evaluate(
      async ({ BrowserWindow }, preload) => {
        // A window of its own keeps the shared page alive when the process is killed.
        const window = new BrowserWindow({ webPreferences: { preload } });
        const { webContents } = window;
        await window.loadURL('kivoma-app://app/page.html');
        const before = webContents.getOSProcessId();
        // Listening has to start before the kill, or the event could pass unnoticed.
        const gone = new Promise((resolve) =>
          webContents.once('render-process-gone', (_event, details) => resolve(details)),
        );
        process.kill(before, 'SIGKILL');
        const details = await gone;
        await window.loadURL('kivoma-app://app/page.html');
        const answer = await webContents.executeJavaScript('bridge.ask("add", 1, 1)');
        // The id must be neither 0 nor that of the killed process.
        const hasNewProcess = ![0, before].includes(webContents.getOSProcessId());
        const closed = new Promise((resolve) => window.once('closed', () => resolve(null)));
        window.close();
        await closed;
        return { details, answer, hasNewProcess };
      },
      path.join(application, 'preload.cjs'),
    );
    // SIGKILL is signal 9, which is reported as the exit code.
    expect(found).toEqual({
      details: { reason: 'killed', exitCode: 9 },
      answer: 2,
      hasNewProcess: true,
    });
  });
});

describe('the end', () => {
  it('waits for a window that does not want to close, then leaves nothing behind', async () => {
    const temporary = makeTemporaryFolder();
    const { app, quit } = await start({ env: { TMPDIR: temporary } });
    // Shows that the search does find the running processes; otherwise the empty list at the end
    // would prove nothing.
    expect(processesOf(temporary)).not.toEqual([]);

    const isOpen = await app.evaluate(async ({ app: application, BrowserWindow }) => {
      const [window] = BrowserWindow.getAllWindows();
      // Only the first attempt to close is refused, so `quit` below can succeed.
      window?.once('close', (event) => event.preventDefault());
      application.quit();
      // Gives a wrong quit time to happen before the window is looked at.
      await new Promise((resolve) => setTimeout(resolve, 200));
      return window?.isDestroyed() === false;
    });
    expect(isOpen).toBe(true);

    await quit();
    await expect.poll(() => [processesOf(temporary), readdirSync(temporary)]).toEqual([[], []]);
  });

  it('takes the browser along when the application is killed', async () => {
    const temporary = makeTemporaryFolder();
    const { app, userData } = await start({ env: { TMPDIR: temporary } });
    const ended = once(app.process(), 'exit');
    app.process().kill('SIGKILL');
    await ended;
    // SIGKILL leaves the application no chance to clean up, so the browser and the temporary files
    // must go without its help.
    await expect.poll(() => [processesOf(temporary), readdirSync(temporary)]).toEqual([[], []]);
    for (const folder of [temporary, userData]) rmSync(folder, { recursive: true });
  });

  it('leaves a second launch to the first instance', async () => {
    const { app, userData, quit } = await start();
    const logged = app.waitForEvent('console');
    const shell = path.join(import.meta.dirname, 'electron');
    // Sharing the user data folder is what makes this a second instance of the running
    // application.
    const second = spawn(shell, [application, `--user-data-dir=${userData}`, 'adobe+1'], { stdio: 'ignore' });
    const [exitCode] = await once(second, 'exit');
    expect(exitCode).toBe(0);
    expect((await logged).text()).toBe('second launch: adobe+1');
    await quit();
  });

  // The patterns span all of stderr, from ^ to $, so any further output fails the test. The 1 in
  // the second is the exit code of `/bin/false`.
  it.each([
    ['there is no browser', '/nowhere/chromium', /^KIVOMA_CHROMIUM names no program: .* chromium.*\n$/],
    ['the browser can not start', '/bin/false', /^The browser ended \(1\):\n\nNo window can open.*\n$/],
  ])('ends and says why when %s', async (_, browser, reason) => {
    const shell = path.join(import.meta.dirname, 'electron');
    const env = { ...process.env, KIVOMA_CHROMIUM: browser };
    const started = spawn(shell, [application, `--user-data-dir=${makeTemporaryFolder()}`], { env });
    // Both waits start together, so the exit can't slip by while the output is being read.
    const [said, [exitCode]] = await Promise.all([text(started.stderr), once(started, 'exit')]);
    expect(exitCode).toBe(1);
    expect(said).toMatch(reason);
  });
});

/** The processes that were started with something of this folder. */
function processesOf(folder: string): string[] {
  // The empty titles after `=` suppress the header line, and `ww` keeps long command lines from
  // being cut before the folder's name.
  const all = execFileSync('ps', ['axww', '-o', 'pid=,args='], { encoding: 'utf8' });
  return all.split('\n').filter((line) => line.includes(folder));
}

async function statusOf(port: string, address: string, headers: Record<string, string>): Promise<number> {
  // Connects to the address itself, whatever `host` the headers claim.
  const sent = request({ host: '127.0.0.1', port, path: address, headers }).end();
  const [response] = await once(sent, 'response');
  // Discards the body, which would otherwise hold up the connection.
  response.resume();
  return response.statusCode;
}
