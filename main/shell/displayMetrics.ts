import { BrowserWindow, screen } from 'electron';
import { pick } from 'es-toolkit';
import { handle } from '../../bridge/main/index.ts';

export function registerDisplayMetricsIPC(): void {
  handle('editmodeGetDisplayMetrics', (page) => {
    const window = BrowserWindow.getAllWindows().find(({ webContents }) => webContents.id === page.id);
    if (!window) return null;
    const { bounds, size, scaleFactor } = screen.getDisplayMatching(window.getBounds());
    return { bounds: pick(bounds, ['width', 'height']), size, scaleFactor };
  });
}
