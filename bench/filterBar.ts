import { closeLibrary, openLibrary, writeUiStateSettings } from '../main/store/index.ts';
import { inPage } from './application.ts';
import type { Figures } from './figure.ts';
import { makeLibrary } from './library.ts';

const ROUNDS = 8;

/**
 * What an act in the filter bar over 100,000 files takes: the longest time for which the window can do nothing else
 * until it has come to rest. The best of several rounds, since others use the machine too. The act is a script that may
 * use `round`, after another one that has made ready for it.
 */
function longestHold(makeReady: string, act: string): Promise<number> {
  const userData = makeLibrary(100_000);
  openLibrary();
  writeUiStateSettings({ filterBarExpanded: true });
  closeLibrary();
  return inPage(
    `(async () => {
      const rest = (ms = 0) => new Promise((resolve) => setTimeout(resolve, ms));
      while (!document.querySelector('[data-filepath]')) await rest(20);
      await rest(2000);
      ${makeReady}
      let shortest = Infinity;
      for (let round = 0; round < ${ROUNDS}; round++) {
        await rest(500);
        const start = performance.now();
        let [last, longest] = [start, 0];
        ${act}
        while (last < start + 400) {
          await rest();
          const now = performance.now();
          longest = Math.max(longest, now - last);
          last = now;
        }
        shortest = Math.min(shortest, longest);
      }
      return shortest / 1000;
    })()`,
    userData,
  );
}

const findField = `
  const field = document.querySelector('section input:not([type])');
  const setText = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value').set;`;

const typeLetter = `
  setText.call(field, 'dsc_'.slice(0, 1 + round % 4));
  field.dispatchEvent(new InputEvent('input', { bubbles: true }));`;

const openLenses = `
  document.querySelectorAll('section button[popovertarget]')[3].click();
  while (!document.querySelector('[role="option"]')) await rest(20);
  const lens = document.querySelector('[role="option"]');`;

export const figures = {
  typeInFilterBar: {
    name: 'Type a name into the filter bar, over 100,000 files',
    // At most one frame is dropped.
    atMost: 2 / 60,
    measure: async () => ({ value: await longestHold(findField, typeLetter) }),
  },
  chooseInFilterBar: {
    name: 'Choose a lens in the filter bar, over 100,000 files',
    atMost: 0.06,
    measure: async () => ({ value: await longestHold(openLenses, 'lens.click();') }),
  },
} satisfies Figures;
