/*
 * Gives the export code its dialogs, folders and browser access through one object. A question
 * that belongs to no page goes to the window that windowForQuestions picks, and is answered with
 * null when there is none. A message for a page is shown even without a window. Both kinds of
 * message box pass through showBox, which keeps the phones informed while the box is open.
 */
import { homedir } from 'node:os';
import path from 'node:path';
import { BrowserWindow, dialog, type OpenDialogOptions, shell } from 'electron';
import { livePages, type Page } from '../../bridge/main/index.ts';
import type { ExportHost, MessageBox } from '../export/index.ts';
import { tellPhonesOfQuestion } from '../remote/index.ts';
import { chooseTarget, showOpenDialog } from './dialogs.ts';
import { keepExporting } from './longExports.ts';
import { isWebLink } from './ownPages.ts';
import { windowOf } from './ownWindow.ts';

export const exportHost: ExportHost = {
  platform: process.platform,
  systemProgramFolder: '/usr/bin',
  picturesFolder: path.join(homedir(), 'Pictures'),
  chooseTarget,
  keepExporting,

  async ask(box) {
    const window = windowForQuestions();
    return window ? showBox(window, box) : null;
  },

  tell: (page, box) => showBox(windowOf(page), box),

  async chooseOutputFolder(title) {
    const window = windowForQuestions();
    if (!window) return null;
    const options: OpenDialogOptions = { title, properties: ['openDirectory', 'createDirectory'] };
    // An empty choice becomes null, the same answer as when no window is there to ask in.
    return (await showOpenDialog('export', options, window))[0] ?? null;
  },

  async openWebPage(address) {
    // The system opens an address with whatever program is registered for its scheme, so anything
    // but a web link is refused before it gets there.
    if (!isWebLink(address)) throw new Error(`This is no web address: ${address}`);
    await shell.openExternal(address);
  },
};

async function showBox(window: BrowserWindow | undefined, box: MessageBox): Promise<number> {
  tellPhonesOfQuestion(box.message);
  if (window) callAttentionTo(window);
  try {
    return (await (window ? dialog.showMessageBox(window, box) : dialog.showMessageBox(box))).response;
  } finally {
    // Runs also when the dialog fails, so that the phones do not go on showing a question that is
    // over.
    tellPhonesOfQuestion(null);
  }
}

/** The user may be in another program by the time that an export has a question. */
function callAttentionTo(window: BrowserWindow): void {
  if (window.isMinimized()) window.restore();
  else if (!window.isFocused()) window.flashFrame(true);
}

/** An export goes on while the user is in another program, and then no window of ours has the focus. */
function windowForQuestions(): BrowserWindow | undefined {
  const pageOf = (wanted: Page['kind']) => livePages().find(({ kind }) => kind === wanted);
  return BrowserWindow.getFocusedWindow() ?? windowOf(pageOf('main') ?? pageOf('preview'));
}
