import type { BrowserWindow } from 'electron';
import {
  recordProcessMonitorEvent,
  startProcessUsageWatch,
  stopProcessUsageWatch,
} from '../monitor/index.ts';

/** Records the life of a window and of the process that draws its page, and samples that process. */
export function attachMainWindowProcessMonitor(window: BrowserWindow): void {
  const { webContents } = window;
  const ids = { windowId: window.id, pageId: webContents.id };
  let pid: number | null = null;

  const ofWindow = (event: string, details = {}) =>
    recordProcessMonitorEvent('browser-window', event, { ...ids, ...details });
  const ofPage = (event: string, details = {}) =>
    recordProcessMonitorEvent('renderer-window', event, { ...ids, ...details });

  /** A page gets another process when it is loaded again after a crash. */
  const track = (source: string) => {
    if (window.isDestroyed()) return;
    const found = webContents.getOSProcessId();
    if (!(found > 0)) return ofPage('pid-unavailable', { source });
    if (found === pid) return;
    if (pid !== null) {
      stopProcessUsageWatch('renderer-window', pid, `pid-changed:${source}`);
      ofPage('pid-changed', { source, previousPid: pid, nextPid: found });
    }
    pid = found;
    startProcessUsageWatch('renderer-window', pid);
    ofPage('pid-tracked', { source, pid });
  };
  const untrack = (reason: string) => {
    if (pid === null) return;
    stopProcessUsageWatch('renderer-window', pid, reason);
    ofPage('pid-untracked', { reason, pid });
    pid = null;
  };

  ofWindow('created');
  window.once('ready-to-show', () => {
    ofWindow('ready-to-show');
    track('ready-to-show');
  });
  window.on('unresponsive', () => ofWindow('unresponsive', { pid }));
  window.on('responsive', () => ofWindow('responsive', { pid }));
  window.once('closed', () => {
    untrack('window-closed');
    ofWindow('closed');
  });

  webContents.on('dom-ready', () => {
    track('dom-ready');
    ofPage('dom-ready', { pid });
  });
  webContents.on('did-finish-load', () => {
    track('did-finish-load');
    ofPage('did-finish-load', { pid, url: webContents.getURL() });
  });
  webContents.on(
    'did-fail-load',
    (_event, errorCode, errorDescription, validatedURL, isMainFrame, frameProcessId, frameRoutingId) =>
      ofPage('did-fail-load', {
        pid,
        errorCode,
        errorDescription,
        validatedURL,
        isMainFrame,
        frameProcessId,
        frameRoutingId,
      }),
  );
  webContents.on('render-process-gone', (_event, { reason, exitCode }) => {
    ofPage('render-process-gone', { pid, reason, exitCode });
    untrack(`render-process-gone:${reason}`);
  });
  webContents.once('destroyed', () => {
    untrack('page-destroyed');
    ofPage('destroyed');
  });
}
