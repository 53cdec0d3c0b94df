// Starts an application for a test that drives it.
import { once } from 'node:events';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { _electron, type ElectronApplication, type Page } from 'playwright-core';
import { project, shellArguments, shellProgram, withoutDisplay } from './shell.ts';

/** Paths for an open dialog, a path for a save dialog, a button's number or text for a message; null cancels. */
export type DialogAnswer = string[] | string | number | null;

export interface ShownDialog {
  readonly kind: 'open' | 'save' | 'message';
  readonly options: {
    readonly title?: string;
    readonly message?: string;
    readonly detail?: string;
    readonly defaultPath?: string;
  };
}

export interface Launch {
  /** The folder of the application; the project's own unless said otherwise. */
  readonly application?: string;
  /** Kept afterwards. Without it the application gets a new folder, which is removed when it has ended. */
  readonly userData?: string;
  readonly env?: Record<string, string>;
  readonly args?: readonly string[];
  /** For dialogs that the application shows while it starts. */
  readonly dialogAnswers?: readonly DialogAnswer[];
}

export interface Launched extends AsyncDisposable {
  readonly app: ElectronApplication;
  readonly page: Page;
  readonly userData: string;
  /** Answers the dialogs to come, in this order. A dialog that nobody answers fails. */
  answerDialogs(...answers: DialogAnswer[]): Promise<void>;
  shownDialogs(): Promise<ShownDialog[]>;
  clickMenuItem(id: string): Promise<void>;
  /** Quits as the user does, and waits until the process has ended. */
  quit(): Promise<void>;
}

/** Keeps tests on a Mac away from its iCloud Drive. */
const withoutICloud: Record<string, string> = process.platform === 'darwin' ? { KIVOMA_MACOS: '15.0' } : {};

const QUIT_LIMIT_MS = 30_000;

export async function launchApplication(launch: Launch = {}): Promise<Launched> {
  const { application = project, env = {}, args = [], dialogAnswers = [] } = launch;
  const userData = launch.userData ?? (await mkdtemp(path.join(tmpdir(), 'kivoma-test-')));
  const app = await _electron.launch({
    executablePath: shellProgram,
    args: [...shellArguments, application, `--user-data-dir=${userData}`, ...args],
    env: {
      ...process.env,
      ...withoutDisplay,
      ...withoutICloud,
      KIVOMA_DIALOG_ANSWERS: JSON.stringify(dialogAnswers),
      ...env,
    },
    // The application's own theme reaches the pages.
    colorScheme: null,
  });
  const ended = once(app.process(), 'exit');

  const quit = async () => {
    // A test that fails halfway can leave a question open, for which the application would wait.
    const limit = setTimeout(() => app.process().kill('SIGKILL'), QUIT_LIMIT_MS);
    await app.close();
    await ended;
    clearTimeout(limit);
    if (!launch.userData) await rm(userData, { recursive: true, force: true, maxRetries: 10 });
  };
  const page = await app.firstWindow();
  // A window begins with an empty page.
  await page.waitForURL(({ hostname }) => hostname !== '' && !hostname.startsWith('empty.'));
  return {
    app,
    page,
    userData,
    answerDialogs: (...answers) =>
      app.evaluate(({ dialog }, given) => void Reflect.get(dialog, 'answers').push(...given), answers),
    shownDialogs: () => app.evaluate(({ dialog }) => Reflect.get(dialog, 'shown')),
    clickMenuItem: (id) =>
      app.evaluate(async ({ Menu }, itemId) => {
        const find = () => Menu.getApplicationMenu()?.getMenuItemById(itemId);
        // The menu hears of a new selection a moment later.
        for (let waits = 0; waits < 200 && !find()?.enabled; waits++)
          await new Promise((resolve) => setTimeout(resolve, 50));
        const item = find();
        if (!item?.enabled) throw new Error(`The menu has no item "${itemId}" to click`);
        item.click();
      }, id),
    quit,
    [Symbol.asyncDispose]: quit,
  };
}
