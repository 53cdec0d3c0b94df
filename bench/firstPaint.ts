/*
 * Measures the time from the start of the application's process to the first paint in its window.
 */
import { inApplication } from './application.ts';
import type { Figures } from './figure.ts';

/**
 * The paint may be over before this script runs, and `buffered` delivers it even then.
 */
const paintedAt = `new Promise((resolve) => {
  const onPaint = (list) => resolve(performance.timeOrigin + list.getEntries()[0].startTime);
  new PerformanceObserver(onPaint).observe({ type: 'paint', buffered: true });
})`;

export const figures = {
  firstPaint: {
    name: 'Start, until the main window first paints',
    atMost: 1.5,
    measure: () =>
      inApplication(async ({ BrowserWindow }, script) => {
        const painted = await BrowserWindow.getAllWindows()[0]?.webContents.executeJavaScript(script);
        return { value: (painted - performance.timeOrigin) / 1000 };
      }, paintedAt),
  },
} satisfies Figures;
