import { contract, type EventName, type PushedWith } from '../contract/index.ts';
import { livePages, mainPage, type Page } from './pages.ts';

/** Pushes an event to one page; a page that has gone receives nothing. Never fails. */
export function sendTo<Name extends EventName>(page: Page, event: Name, ...payload: PushedWith<Name>): void {
  if (page.isDestroyed()) return;
  try {
    page.send(contract[event].channel, ...payload);
  } catch (error) {
    // A page may go while it is being sent to.
    if (!page.isDestroyed())
      console.error(`[bridge] "${event}" did not reach the ${page.kind} window:`, error);
  }
}

export function broadcastAll<Name extends EventName>(event: Name, ...payload: PushedWith<Name>): void {
  for (const page of livePages()) sendTo(page, event, ...payload);
}

/** For a change that the sender made and has already applied to itself. */
export function broadcastExceptSender<Name extends EventName>(
  sender: Page,
  event: Name,
  ...payload: PushedWith<Name>
): void {
  for (const page of livePages()) if (page.id !== sender.id) sendTo(page, event, ...payload);
}

/** Dropped while the main window is closed. */
export function sendToMainWindow<Name extends EventName>(event: Name, ...payload: PushedWith<Name>): void {
  const page = mainPage();
  if (page) sendTo(page, event, ...payload);
}
