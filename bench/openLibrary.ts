/*
 * Times nothing but the opening. The library is filled and closed beforehand, and closing and
 * removing it come after the clock has stopped.
 */
import { rmSync } from 'node:fs';
import { closeLibrary, openLibrary } from '../main/store/index.ts';
import { type Figures, secondsOf } from './figure.ts';
import { makeLibrary } from './library.ts';

export const figures = {
  openLibrary: {
    name: 'Open a library of 100,000 files',
    atMost: 0.5,
    async measure() {
      const userData = makeLibrary(100_000);
      const seconds = await secondsOf(openLibrary);
      closeLibrary();
      rmSync(userData, { recursive: true });
      return { value: seconds };
    },
  },
} satisfies Figures;
