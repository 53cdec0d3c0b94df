/*
 * Walks the editor through 100 RAW files and compares the memory at the end with that after 50,
 * which shows whether it keeps growing. `memoryAfter` gets two scripts and answers with a number
 * for each.
 */
import { inApplication } from './application.ts';
import { libraryWithRaws, openingEditor } from './editorRun.ts';
import type { Figures } from './figure.ts';
import { memoryAfter } from './memoryAfter.ts';

const STILLS = 100;
/** After so many stills, the decode cache and the browser's own picture caches are full. */
const FIRST = 50;
const CACHE_BYTES = 128 * 2 ** 20;

const walk = (count: number) => `
  for (let seen = 0; seen < ${count}; seen++) {
    press('ArrowRight');
    await until(isDeveloped);
  }
  await wait(5000);`;

/**
 * The second script goes on where the first has stopped: `walkOn` is made inside the first, and so
 * still reaches its `press` and `until`.
 */
const scripts = [
  `(async () => { await vexaAPI.editmodeCacheSetBudget(${CACHE_BYTES}); ${openingEditor(STILLS + 1)} ${walk(FIRST)}
    globalThis.walkOn = async () => { ${walk(STILLS - FIRST)} };
  })()`,
  'walkOn()',
];

export const figures = {
  editorMemory: {
    name: `Editor: memory after ${STILLS} RAW files`,
    against: `after ${FIRST}`,
    atMost: 1.2,
    unit: 'GB',
    async measure() {
      // One file more than there are steps, as the first is open before the walk begins.
      const userData = await libraryWithRaws(STILLS + 1, { width: 1800, height: 1200 });
      const [early, late = Number.NaN] = await inApplication(memoryAfter, scripts, userData);
      return { value: late, reference: early };
    },
  },
} satisfies Figures;
