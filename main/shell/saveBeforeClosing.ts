// A window that is asked to close lets its page save first what is open. From then on only the page's answer
// closes it, or the end of its time: closing again or quitting meanwhile must not lose what is being saved.
import { type Page, sendTo } from '../../bridge/main/index.ts';

const SAVING_LIMIT_MS = 2000;
const CLOSING_LIMIT_MS = 2500;

/** What is needed of a window; Electron's windows have it. */
interface ClosingWindow {
  on(event: 'close', react: (event: { preventDefault(): void }) => void): unknown;
  once(event: 'closed', react: () => void): unknown;
  close(): void;
  destroy(): void;
}

/** By the id of each page that is saving: closes its window. */
const saving = new Map<number, () => void>();

export function saveBeforeClosing(window: ClosingWindow, page: Page): void {
  let hasSaved = false;
  window.on('close', (event) => {
    if (hasSaved) return;
    event.preventDefault();
    if (saving.has(page.id)) return;

    const limit = setTimeout(() => window.destroy(), SAVING_LIMIT_MS);
    saving.set(page.id, () => {
      hasSaved = true;
      window.close();
    });
    window.once('closed', () => {
      clearTimeout(limit);
      saving.delete(page.id);
    });
    sendTo(page, 'onPreviewBeforeClose');
  });
}

/** Ignored unless the page was asked to save. */
export function pageHasSaved(page: Page): void {
  saving.get(page.id)?.();
}

/** Asks a window to close and waits until it is gone, which no window can put off for long. */
export function closeAndWait(window: ClosingWindow): Promise<void> {
  return new Promise((resolve) => {
    const limit = setTimeout(() => window.destroy(), CLOSING_LIMIT_MS);
    window.once('closed', () => {
      clearTimeout(limit);
      resolve();
    });
    window.close();
  });
}
