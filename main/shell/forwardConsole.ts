import type { WebContents } from 'electron';

/** Shows a page's console messages among the main process's own. */
export function forwardConsole(webContents: WebContents, name = 'renderer'): void {
  webContents.on('console-message', ({ level, message, sourceId }) => {
    if (/^(devtools|chrome-extension):/.test(sourceId)) return;
    console.log(`[${name}:${TAGS[level]}] ${message}`);
  });
}

const TAGS = { info: 'log', warning: 'warn', error: 'error', debug: 'dbg' };
