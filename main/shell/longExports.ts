import { debounce } from 'es-toolkit';
import { stayAwake } from '../stayAwake.ts';
import { mainWindow } from './ownWindow.ts';

/** No picture takes so long. While a run waits for its user's answer, the computer may sleep after this time. */
const REST_MS = 10 * 60_000;

let awake: Disposable | undefined;

const rest = debounce(() => {
  awake?.[Symbol.dispose]();
  awake = undefined;
  mainWindow()?.webContents.setBackgroundThrottling(true);
}, REST_MS);

/**
 * To be called for each picture, since nobody says when a run has ended. The main window draws them, and goes on at full
 * speed while it is minimised or covered: its timers would run once a second then, and after minutes once a minute.
 */
export function keepExporting(): void {
  awake ??= stayAwake();
  mainWindow()?.webContents.setBackgroundThrottling(false);
  rest();
}
