// The main process's part in closing a window: it asks the page, and waits. `windows/state/closing.ts` tells the states
// that the page reports. While it saves, its time is limited, since a disk may hang. While it waits for its user, it is not.
import { debounce } from 'es-toolkit';
import { type Page, sendTo } from '../../bridge/main/index.ts';
import type { ClosingState } from '../../common/shell/previewWindow.ts';
import { recordProcessMonitorEvent } from '../monitor/index.ts';
import { bringForward, type ForwardWindow } from './bringForward.ts';

const SAVING_LIMIT_MS = 2000;
/**
 * The main window's page can't answer while it draws a large export, which takes seconds without a fast graphics card.
 */
const MAIN_WINDOW_LIMIT_MS = 10_000;

/** What is needed of a window; Electron's windows have it. */
interface ClosingWindow extends ForwardWindow {
  on(event: 'close', react: (event: { preventDefault(): void }) => void): unknown;
  once(event: 'closed', react: () => void): unknown;
  close(): void;
  destroy(): void;
}

/** Closes another window first. Answers false when the user of that one has it stay. */
type CloseCompanion = () => Promise<boolean>;

interface Closing {
  page: Page;
  window: ClosingWindow;
  closeCompanion: CloseCompanion;
  /** Destroys the window some seconds after the last call, so that a page that hangs can't keep it open. */
  limit: { (): void; cancel(): void };
  hasSaved: boolean;
  /** Whether the page was asked again since its last report. */
  isAskedAgain: boolean;
  /** Whether the window has closed in the end. */
  outcome: PromiseWithResolvers<boolean>;
}

/** The windows that were asked to close, by their pages' ids. */
const closings = new Map<number, Closing>();
let isSystemEnding = false;

/** A window with a companion closes only together with that. */
export function saveBeforeClosing(
  window: ClosingWindow,
  page: Page,
  closeCompanion: CloseCompanion = async () => true,
): void {
  window.on('close', (event) => {
    const asked = closings.get(page.id);
    if (asked?.hasSaved) return;
    event.preventDefault();
    // Its companion may be the one that waits for the user.
    if (asked) return askAgain();
    const limitMs = page.kind === 'main' ? MAIN_WINDOW_LIMIT_MS : SAVING_LIMIT_MS;
    const limit = debounce(() => {
      recordProcessMonitorEvent('marks', 'window-ended', { window: page.kind, why: 'saving took too long' });
      window.destroy();
    }, limitMs);
    const outcome = Promise.withResolvers<boolean>();
    const closing = { page, window, closeCompanion, limit, hasSaved: false, isAskedAgain: false, outcome };
    closings.set(page.id, closing);
    limit();
    ask(page);
  });
  window.once('closed', () => {
    endClosing(page, true);
    // It is still open when this window had to be destroyed.
    void closeCompanion();
  });
}

const ask = (page: Page) => sendTo(page, 'onPreviewBeforeClose', !isSystemEnding);

/** Asks the pages again whose windows are about to close. */
export function askAgain(): void {
  for (const closing of closings.values()) {
    closing.isAskedAgain = true;
    ask(closing.page);
  }
}

/** Answers false when the window stays, since its companion does. */
export async function closeCompanionOf(page: Page): Promise<boolean> {
  const closing = closings.get(page.id);
  if (!closing) return false;
  // The companion may have a question for its user.
  closing.limit.cancel();
  const hasClosed = await closing.closeCompanion();
  // The companion was asked again too, and its user has answered for both.
  closing.isAskedAgain = false;
  if (closings.get(page.id) === closing) closing.limit();
  return hasClosed;
}

/** The page has saved, so its window closes. Reports of a page that was not asked to close are ignored. */
export function pageHasSaved(page: Page): void {
  const closing = closings.get(page.id);
  if (!closing) return;
  closing.hasSaved = true;
  closing.window.close();
}

export function pageReportsClosing(page: Page, state: ClosingState): void {
  const closing = closings.get(page.id);
  if (!closing) return;
  const { isAskedAgain } = closing;
  // "Saving" can be older than the latest request, which the page may yet have to answer.
  if (state !== 'saving') closing.isAskedAgain = false;
  // The user has kept the window, and asked to close it again in the same moment: the page may have missed that.
  if (state === 'open' && isAskedAgain) ask(page);
  else if (state === 'open') endClosing(page, false);
  else if (state === 'saving') closing.limit();
  else if (!isSystemEnding) {
    closing.limit.cancel();
    // Its user has to see what they are asked.
    bringForward(closing.window);
  }
}

/** The new page knows nothing of an earlier wish to close its window, so it can be asked again. */
export const pageIsReloaded = (page: Page) => endClosing(page, false);

function endClosing(page: Page, hasClosed: boolean): void {
  const closing = closings.get(page.id);
  closings.delete(page.id);
  closing?.limit.cancel();
  closing?.outcome.resolve(hasClosed);
}

/** Asks a window to close. Answers whether it has, since its user may have it stay. */
export async function closeAndWait(window: ClosingWindow): Promise<boolean> {
  window.close();
  const closing = [...closings.values()].find((each) => each.window === window);
  return closing?.outcome.promise ?? true;
}

/** From now on pages save at once, without a question: the system gives them seconds. */
export function hurryClosing(): void {
  isSystemEnding = true;
  for (const { limit } of closings.values()) limit();
  askAgain();
}
