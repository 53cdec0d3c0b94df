// The viewer on photographs of 45 megapixels, at the head of a library of 100,000 files.
import path from 'node:path';
import sharp from 'sharp';
import { inPage } from './application.ts';
import type { Figures } from './figure.ts';
import { findingPhotos, libraryWith } from './photosInPage.ts';

/** Answers the user-data folder. */
export function libraryWithPhotos(count: number, isLarge = (_number: number) => true): Promise<string> {
  return libraryWith(count, '.JPG', async (folder) => {
    // Grain keeps the JPEGs from shrinking to almost nothing, as flat grey would. It is made once
    // at a third of the large width, since 3 × 2752 = 8256.
    const noise = { type: 'gaussian', mean: 128, sigma: 40 } as const;
    const grain = sharp({ create: { width: 2752, height: 1835, channels: 3, background: 'grey', noise } });
    // Both sizes are made from these stored pixels, without drawing the noise twice.
    const pixels = await grain.tiff({ compression: 'none' }).toBuffer();
    const [large, small] = [path.join(folder, 'large.jpg'), path.join(folder, 'small.jpg')];
    await sharp(pixels).resize(8256, 5504).jpeg({ quality: 85 }).toFile(large);
    await sharp(pixels).resize(1536, 1024).jpeg({ quality: 85 }).toFile(small);
    // However many photographs are asked for, only these two files are encoded.
    return (number) => (isLarge(number) ? large : small);
  });
}

/** The beginning of a script for the page. It opens the first photograph once all have their thumbnails. */
export const openingViewer = (count: number) => `
  ${findingPhotos(count)}
  const until = async (isThere) => { while (!isThere()) await frame(); };
  const hasPicture = () => document.querySelector('[data-picture]')?.ariaLabel === shownName();
  const hasThumbnail = () => document.querySelector('.still-preview-root img[alt="' + shownName() + '"]')?.complete;
  vexaAPI.batchGenerateThumbnails(photos().map(({ filePath }) => filePath));
  while (!photos().every(({ filePath }) => store().thumbPathMap.has(filePath))) await wait(200);
  await wait(2000);
  store().openViewer(photos().find(({ fileName }) => fileName === 'A_0000.JPG'));
  await until(hasPicture);`;

/** In seconds, each the median of some tries. */
interface ViewerTimes {
  /**
   * From a key pressed after 2.5 s of rest.
   */
  fetchedAhead: number;
  /**
   * From the next key, 150 ms after that picture, until the preview image in the page is complete.
   */
  thumbnail: number;
  /**
   * From the same key as `thumbnail`, so it includes that time.
   */
  picture: number;
  /**
   * From the last of 20 presses, 33 ms apart, until the picture of the photograph where they end.
   */
  afterHeldKey: number;
  /**
   * Of the picture then on show, fetched again past the HTTP cache.
   */
  bareDecode: number;
  /** Of a hundred frames of zooming and panning, one may take longer. */
  slowFrame: number;
}

/**
 * With three tries the median is the middle one, so a single slow try does not count. The rounds
 * take 66 steps, fewer than the 72 photographs.
 */
const ROUNDS = 3;
/** A round takes 22 steps. */
const PHOTOS = 24 * ROUNDS;

/**
 * A time ends after a frame plus a zero timer, so that the frame which shows the result has been
 * drawn. Each round rests for 2.5 s before the first key, the held key and the bare decode, to
 * keep earlier fetching out of them. For zooming and panning, 400 gaps between frames are sorted
 * longest first and the one at 400 / 100 = 4 is taken, the fifth longest. The count of ticks must
 * stay a multiple of 100, or the index is no whole number and the result becomes NaN.
 */
const measuring = `
  const times = { fetchedAhead: [], thumbnail: [], picture: [], afterHeldKey: [], bareDecode: [] };
  /** Until the frame that shows it has been drawn. */
  const timeUntil = async (isThere, start) => {
    do await frame(); while (!isThere());
    await wait(0);
    return performance.now() - start;
  };
  const step = async () => {
    await frame();
    await wait(0);
    const start = performance.now();
    press('ArrowRight');
    return start;
  };

  for (let round = 0; round < ${ROUNDS}; round++) {
    await wait(2500);
    times.fetchedAhead.push(await timeUntil(hasPicture, await step()));
    await wait(150);
    const start = await step();
    times.thumbnail.push(await timeUntil(hasThumbnail, start));
    times.picture.push(await timeUntil(hasPicture, start));

    await wait(2500);
    let released;
    for (let repeat = 0; repeat < 20; repeat++) {
      await wait(33);
      released = performance.now();
      press('ArrowRight');
    }
    times.afterHeldKey.push(await timeUntil(hasPicture, released));

    await wait(2500);
    const address = (globalThis.__localShell?.mediaBase ?? 'kivoma-video://media/') + encodeURIComponent(store().stillPreviewPath);
    const fetchedAt = performance.now();
    const bitmap = await createImageBitmap(await (await fetch(address, { cache: 'no-store' })).blob());
    times.bareDecode.push(performance.now() - fetchedAt);
    bitmap.close();
  }

  // The bare picture's memory is still being given back.
  await wait(1000);
  const area = document.querySelector('[data-can-pan]');
  const mouse = (type, clientX) => area.dispatchEvent(new MouseEvent(type, { clientX, clientY: 400, bubbles: true }));
  const frames = [];
  let last = await frame();
  for (let tick = 0; tick < 400; tick++) {
    if (tick < 200 && tick % 2) area.dispatchEvent(new WheelEvent('wheel', { deltaY: tick % 80 < 40 ? 1 : -1, bubbles: true }));
    if (tick === 220) mouse('mousedown', 500);
    if (tick > 220) mouse('mousemove', 500 + 300 * Math.sin(tick / 20));
    const now = await frame();
    frames.push(now - last);
    last = now;
  }
  return {
    ...Object.fromEntries(Object.entries(times).map(([name, tries]) => [name, median(tries)])),
    slowFrame: frames.sort((one, other) => other - one)[frames.length / 100] / 1000,
  };`;

/**
 * Keeps the promise and not its result, so figures asked for while it runs share one measurement;
 * a rejected one stays rejected for later callers.
 */
let times: Promise<ViewerTimes> | undefined;

/** Measured once for all figures. */
function timeViewer(): Promise<ViewerTimes> {
  // `openingViewer` must stand before `measuring` in the same function, as it declares names that
  // the latter uses, such as `hasPicture`.
  times ??= libraryWithPhotos(PHOTOS).then((userData) =>
    inPage<ViewerTimes>(`(async () => { ${openingViewer(PHOTOS)} ${measuring} })()`, userData),
  );
  return times;
}

export const figures = {
  viewerFetchedAhead: {
    name: 'Viewer: key to a picture that was fetched ahead',
    atMost: 0.05,
    measure: async () => ({ value: (await timeViewer()).fetchedAhead }),
  },
  viewerThumbnail: {
    name: 'Viewer: key to the thumbnail of any other',
    atMost: 0.034,
    measure: async () => ({ value: (await timeViewer()).thumbnail }),
  },
  viewerPicture: {
    name: 'Viewer: key to a picture that was not fetched',
    against: 'a bare fetch and decode',
    atMost: 1.5,
    async measure() {
      const { picture, bareDecode } = await timeViewer();
      return { value: picture, reference: bareDecode };
    },
  },
  viewerHeldKey: {
    name: 'Viewer: release of a held key to the picture',
    against: 'a bare fetch and decode',
    atMost: 1.5,
    async measure() {
      const { afterHeldKey, bareDecode } = await timeViewer();
      return { value: afterHeldKey, reference: bareDecode };
    },
  },
  viewerZoom: {
    name: 'Viewer: zoom and pan 45 megapixels, a frame',
    atMost: 0.017,
    measure: async () => ({ value: (await timeViewer()).slowFrame }),
  },
} satisfies Figures;
