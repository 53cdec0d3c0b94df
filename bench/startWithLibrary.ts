/*
 * Prepares a library in a user-data folder, starts the application on it twice to warm its caches,
 * and times the third start. A script in the page looks once a frame and answers the moment its
 * condition holds as an absolute time, which `timeStart` turns into seconds since the main process
 * began.
 */
import { inApplication } from './application.ts';
import type { Figures } from './figure.ts';
import { makeLibrary, markAllFiles } from './library.ts';

/** Answers when a press in the middle of the window reaches the photographs. */
export const usableAt = `new Promise((resolve) => {
  const look = () => {
    const middle = document.elementFromPoint(innerWidth / 2, innerHeight / 2);
    if (middle?.closest('main')) resolve(performance.timeOrigin + performance.now());
    else requestAnimationFrame(look);
  };
  look();
})`;

/**
 * Looks for a card in the document, whether or not a press would reach it.
 */
const cardsShowAt = `new Promise((resolve) => {
  const look = () => {
    if (document.querySelector('main [data-filepath]')) resolve(performance.timeOrigin + performance.now());
    else requestAnimationFrame(look);
  };
  look();
})`;

async function timeStart({ BrowserWindow }: typeof import('electron'), script: string) {
  const usable = await BrowserWindow.getAllWindows()[0]?.webContents.executeJavaScript(script);
  // Page and main process count from different origins, so the page sends its origin plus the
  // elapsed time: 10,400 + 1,100 against an origin of 10,000 gives 1,500 ms, or 1.5.
  return { value: (usable - performance.timeOrigin) / 1000 };
}

const waitForCaches = () => new Promise((resolve) => setTimeout(resolve, 3000));

async function startWith(userData: string, script: string) {
  // What the first starts prepare for later ones, such as compiled scripts, is there on any other day.
  for (let start = 0; start < 2; start++) await inApplication(waitForCaches, null, userData, true);
  return inApplication(timeStart, script, userData);
}

export const figures = {
  startWithLibrary: {
    name: 'Start with 100,000 files, until the window is usable',
    atMost: 2,
    measure: () => startWith(makeLibrary(100_000), usableAt),
  },
  startWithMarks: {
    name: 'Start with 500,000 marked files, until cards show',
    atMost: 6,
    measure() {
      const userData = makeLibrary(500_000);
      markAllFiles();
      return startWith(userData, cardsShowAt);
    },
  },
} satisfies Figures;
