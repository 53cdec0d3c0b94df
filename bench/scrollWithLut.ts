/*
 * Repeats the wheel scroll with a LUT on every card. The library is first changed so that the LUT
 * applies, then the script waits for a graded thumbnail and only then measures frames.
 */
import { writeFileSync } from 'node:fs';
import path from 'node:path';
import { cubeText } from '../common/testing/cubeText.ts';
import { closeLibrary, getOrganizeDb, openLibrary, setSetting } from '../main/store/index.ts';
import type { Figures } from './figure.ts';
import { besideGrid } from './gridOfPhotos.ts';
import { figures as atRest, slowestFrames } from './scrollByWheel.ts';

/** Makes every file a log clip, so that the global LUT applies to all cards. */
function gradeEverything(userData: string): void {
  const lutPath = path.join(userData, 'look.cube');
  // A cube of 65 points a side has 65 ** 3 = 274,625 entries, and these curves change most
  // colours, so the grading has real work to do.
  writeFileSync(
    lutPath,
    cubeText(65, (red, green, blue) => [red ** 0.8, green * green, (red + blue) / 2]),
  );
  openLibrary();
  getOrganizeDb().exec("UPDATE files SET codecType = 'R3D', mediaType = 'movie'");
  setSetting('globalLut', lutPath);
  closeLibrary();
}

/**
 * A graded thumbnail shows as a data URL. Without this wait the frames could be measured before
 * any grading. The sum of frame times ends it after 30 seconds.
 */
const script = `
  for (let waited = 0; !card().querySelector('img[src^="data:"]'); waited += await frame())
    if (waited > 30_000) throw new Error('No thumbnail was graded');
  ${slowestFrames('grid.scrollTop += 50;')}`;

/**
 * Shares the limit of the plain wheel scroll, so grading gets no extra time per frame.
 */
export const figures = {
  scrollWithLut: {
    name: 'Scroll 100,000 clips with a 65-point LUT by wheel, a frame',
    atMost: atRest.scrollByWheel.atMost,
    measure: async () => ({ value: await besideGrid<number>(script, gradeEverything) }),
  },
} satisfies Figures;
