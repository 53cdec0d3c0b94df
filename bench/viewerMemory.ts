import { inApplication } from './application.ts';
import type { Figures } from './figure.ts';
import { memoryAfter } from './memoryAfter.ts';
import { libraryWithPhotos, openingViewer } from './viewerRun.ts';

const PICTURES = 500;
const FIRST = 10;

/** Both ends have 45 megapixels. Those between are small to save minutes: kept by mistake, they would still fill gigabytes. */
const isLarge = (number: number) => number <= FIRST + 1 || number >= PICTURES - FIRST;

/** Ends when the neighbours of the last picture have been fetched too. */
const lookAt = (count: number) => `
  for (let seen = 0; seen < ${count}; seen++) {
    press('ArrowRight');
    do await frame(); while (!hasPicture());
  }
  await wait(3000);`;

const scripts = [
  `(async () => { ${openingViewer(PICTURES + 2)} ${lookAt(FIRST)}
    globalThis.lookAtRest = async () => { ${lookAt(PICTURES - FIRST)} };
  })()`,
  'lookAtRest()',
];

export const figures = {
  viewerMemory: {
    name: `Viewer: memory after ${PICTURES} pictures`,
    against: `after ${FIRST} pictures`,
    atMost: 1.2,
    unit: 'GB',
    async measure() {
      const [early, late = Number.NaN] = await inApplication(
        memoryAfter,
        scripts,
        await libraryWithPhotos(PICTURES + 2, isLarge),
      );
      return { value: late, reference: early };
    },
  },
} satisfies Figures;
