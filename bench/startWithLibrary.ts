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

export const figures = {
  startWithLibrary: {
    name: 'Start with 100,000 files, until the window is usable',
    atMost: 2,
    measure: () =>
      inApplication(
        async ({ BrowserWindow }, script) => {
          const usable = await BrowserWindow.getAllWindows()[0]?.webContents.executeJavaScript(script);
          return { value: (usable - performance.timeOrigin) / 1000 };
        },
        usableAt,
        makeLibrary(100_000),
      ),
  },
} satisfies Figures;
