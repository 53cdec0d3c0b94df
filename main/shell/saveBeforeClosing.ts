// A window that is asked to close lets its page save first what is open. From then on only the page's answer
// closes it, or the end of its time: closing again or quitting meanwhile must not lose what is being saved.
import { type Page, sendTo } from '../../bridge/main/index.ts';

const SAVING_LIMIT_MS = 2000;
/**
 * The main window's page can't answer while it draws a large export, which takes seconds without a fast graphics card.
 */
const MAIN_WINDOW_LIMIT_MS = 10_000;
/** After this time, a window that still hasn't closed is destroyed. */
const CLOSING_LIMIT_MS = MAIN_WINDOW_LIMIT_MS + 500;

/** What is needed of a window; Electron's windows have it. */
interface ClosingWindow {
  on(event: 'close', react: (event: { preventDefault(): void }) => void): unknown;
  once(event: 'closed', react: () => void): unknown;
  close(): void;
  destroy(): void;
}

/** The windows whose pages are saving, by the page's id. */
const saving = new Map<number, { window: ClosingWindow; closeNow: () => void }>();
/** The windows whose pages wait for their user's answer. */
const askingUser = new WeakSet<ClosingWindow>();

const destroyUnlessAsking = (window: ClosingWindow) => askingUser.has(window) || window.destroy();

export function saveBeforeClosing(window: ClosingWindow, page: Page): void {
  let hasSaved = false;
  window.on('close', (event) => {
    if (hasSaved) return;
    event.preventDefault();
    if (saving.has(page.id)) return;

    const limitMs = page.kind === 'main' ? MAIN_WINDOW_LIMIT_MS : SAVING_LIMIT_MS;
    const limit = setTimeout(destroyUnlessAsking, limitMs, window);
    const closeNow = () => {
      hasSaved = true;
      window.close();
    };
    saving.set(page.id, { window, closeNow });
    window.once('closed', () => {
      clearTimeout(limit);
      saving.delete(page.id);
    });
    sendTo(page, 'onPreviewBeforeClose');
  });
}

/** Ignored unless the page was asked to save. */
export function pageHasSaved(page: Page): void {
  saving.get(page.id)?.closeNow();
}

/** Only the user gives up an edit that can't be stored, on a full disk for instance, or exports that are not finished. */
export function pageAsksUser(page: Page): void {
  const window = saving.get(page.id)?.window;
  if (window) askingUser.add(window);
}

/** The new page knows nothing of an earlier wish to close its window, so it can be asked again. */
export function pageIsReloaded(page: Page): void {
  const window = saving.get(page.id)?.window;
  if (window) askingUser.delete(window);
  saving.delete(page.id);
}

/** Asks a window to close and waits until it is gone, which only a question to its user can put off for long. */
export function closeAndWait(window: ClosingWindow): Promise<void> {
  return new Promise((resolve) => {
    const limit = setTimeout(destroyUnlessAsking, CLOSING_LIMIT_MS, window);
    window.once('closed', () => {
      clearTimeout(limit);
      resolve();
    });
    window.close();
  });
}
