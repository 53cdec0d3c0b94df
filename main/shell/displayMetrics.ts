/*
 * Tells a page the size and scale factor of the display that its window overlaps most, or null
 * when the page has no window.
 */
import { screen } from 'electron';
import { pick } from 'es-toolkit';
import { handle } from '../../bridge/main/index.ts';
import { windowOf } from './ownWindow.ts';

export function registerDisplayMetricsIPC(): void {
  handle('editmodeGetDisplayMetrics', (page) => {
    const window = windowOf(page);
    if (!window) return null;
    const { bounds, size, scaleFactor } = screen.getDisplayMatching(window.getBounds());
    return { bounds: pick(bounds, ['width', 'height']), size, scaleFactor };
  });
}
