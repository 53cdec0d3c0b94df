/*
 * Runs a repair script in the application's window while the main process watches its own event
 * loop. One run gives both the duration and the longest hold, and each figure picks the one it
 * needs.
 */
import { bundleForPage } from '../tests/support/pageScript.ts';
import { inApplication } from './application.ts';
import type { Figures } from './figure.ts';

/** How long a repair of 45 megapixels takes in a window, and the longest that it holds the main loop. */
async function timeRepair(name: 'twentyStoredSpots' | 'strokeFromCornerToCorner') {
  const bundle = await bundleForPage('windows/brush/testing/timedRepairs.page.ts');
  return inApplication(
    async ({ BrowserWindow }, given): Promise<{ seconds: number; held: number }> => {
      // This function runs inside the application, so it gets the bundle and the name as an
      // argument and its modules from getBuiltinModule.
      const page = BrowserWindow.getAllWindows()[0]?.webContents;
      // The warm-up comes before the monitor is enabled, so that it counts neither as repair time
      // nor as a hold.
      await page?.executeJavaScript(`${given.bundle}; vexaAPI.brushRepairWarmup()`);
      const delay = process.getBuiltinModule('perf_hooks').monitorEventLoopDelay({ resolution: 1 });
      delay.enable();
      const seconds = await page?.executeJavaScript(`pageScript.${given.name}()`);
      // The monitor counts in nanoseconds: a max of 50,000,000 gives 0.05, just the limit of
      // repairHold.
      return { seconds, held: delay.max / 1e9 };
    },
    { bundle, name },
  );
}

export const figures = {
  repairHold: {
    name: 'Hold the main loop while a long stroke heals',
    atMost: 0.05,
    measure: async () => ({ value: (await timeRepair('strokeFromCornerToCorner')).held }),
  },
  repairStoredSpots: {
    name: 'Repair twenty stored spots in 45 megapixels',
    atMost: 2,
    measure: async () => ({ value: (await timeRepair('twentyStoredSpots')).seconds }),
  },
} satisfies Figures;
