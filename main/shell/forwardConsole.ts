import type { WebContents } from 'electron';

const METHODS = { info: 'log', warning: 'warn', error: 'error', debug: 'debug' } as const;

/** Shows a page's console messages among the main process's own, whose log then keeps the warnings and errors. */
export function forwardConsole(webContents: WebContents, name = 'renderer'): void {
  webContents.on('console-message', ({ level, message, sourceId }) => {
    if (/^(devtools|chrome-extension):/.test(sourceId)) return;
    const method = METHODS[level];
    const tag = level === 'debug' ? 'dbg' : method;
    console[method](`[${name}:${tag}] ${message}`);
  });
}
