import { linkSync, writeFileSync } from 'node:fs';
import { mkdir } from 'node:fs/promises';
import path from 'node:path';
import sharp from 'sharp';
import { getThumbnailDir } from '../main/store/index.ts';
import { inPage } from './application.ts';
import { makeLibrary } from './library.ts';

const FILES = 100_000;
const PICTURES = 16;

/**
 * Answers with what a script results in that runs beside the grid of a large library. It finds the scrolled element as
 * `grid`, and can wait for the next frame by `await frame()`, which answers how long that took in milliseconds.
 */
export async function besideGrid<Result>(
  script: string,
  changeLibrary?: (userData: string) => void,
): Promise<Result> {
  return inPage(gridScript(script), await makeGridLibrary(changeLibrary));
}

/** Answers the user-data folder of a large library with thumbnails. */
export async function makeGridLibrary(changeLibrary?: (userData: string) => void): Promise<string> {
  const userData = makeLibrary(FILES);
  changeLibrary?.(userData);
  await makeThumbnails();
  return userData;
}

/** The script as `besideGrid` runs it. */
export function gridScript(script: string): string {
  return `(async () => {
      let now = performance.now();
      const frame = () => new Promise((resolve) => requestAnimationFrame((time) => {
        resolve(time - now);
        now = time;
      }));
      const wait = (ms) => new Promise((resolve) => setTimeout(resolve, ms));
      const card = () => document.querySelector('main [data-filepath]');
      while (!card()) await wait(50);
      const grid = card().parentElement.parentElement;
      for (const start = performance.now(); !card().querySelector('img')?.naturalWidth; await wait(50))
        if (performance.now() - start > 30_000) throw new Error('The cards show no thumbnails');
      await wait(3000);
      await frame();
      ${script}
    })()`;
}

/** A few noisy pictures under all the names that the library knows. */
async function makeThumbnails(): Promise<void> {
  const folder = getThumbnailDir();
  await mkdir(folder, { recursive: true });
  const pictures = await Promise.all(
    Array.from({ length: PICTURES }, async (_, number) => {
      const picture = path.join(folder, `picture${number}.jpg`);
      const noise = { type: 'gaussian', mean: 60 + 8 * number, sigma: 25 } as const;
      const create = { width: 640, height: 427, channels: 3, background: 'black', noise } as const;
      writeFileSync(picture, await sharp({ create }).blur(2).jpeg({ quality: 80 }).toBuffer());
      return picture;
    }),
  );
  for (let number = 0; number < FILES; number++) {
    const name = `${number.toString(16).padStart(64, '0')}_thumb.jpg`;
    linkSync(pictures[number % PICTURES] ?? '', path.join(folder, name));
  }
}
