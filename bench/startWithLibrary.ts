import { inApplication } from './application.ts';
import type { Figures } from './figure.ts';
import { makeLibrary } from './library.ts';

/** Answers when a press in the middle of the window reaches the photographs. */
export const usableAt = `new Promise((resolve) => {
  const look = () => {
    const middle = document.elementFromPoint(innerWidth / 2, innerHeight / 2);
    if (middle?.closest('main')) resolve(performance.timeOrigin + performance.now());
    else requestAnimationFrame(look);
  };
  look();
})`;

async function timeStart({ BrowserWindow }: typeof import('electron'), script: string) {
  const usable = await BrowserWindow.getAllWindows()[0]?.webContents.executeJavaScript(script);
  return { value: (usable - performance.timeOrigin) / 1000 };
}

const waitForCaches = () => new Promise((resolve) => setTimeout(resolve, 3000));

export const figures = {
  startWithLibrary: {
    name: 'Start with 100,000 files, until the window is usable',
    atMost: 2,
    async measure() {
      const userData = makeLibrary(100_000);
      // What the first starts prepare for later ones, such as compiled scripts, is there on any other day.
      for (let start = 0; start < 2; start++) await inApplication(waitForCaches, null, userData, true);
      return inApplication(timeStart, usableAt, userData);
    },
  },
} satisfies Figures;
