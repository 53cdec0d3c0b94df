// The editor on RAW files that are made for the purpose, at the head of a library of 100,000 files.
import { writeFileSync } from 'node:fs';
import path from 'node:path';
import sharp from 'sharp';
import type { Size } from '../common/base/size.ts';
import { syntheticDng } from '../common/testing/syntheticDng.ts';
import { bundleForPage } from '../tests/support/pageScript.ts';
import { inPage } from './application.ts';
import type { Figures } from './figure.ts';
import { findingPhotos, libraryWith } from './photosInPage.ts';

/** Answers the user-data folder. As in a Nikon's files, the embedded JPEG has the full size. */
export function libraryWithRaws(count: number, size: Size): Promise<string> {
  // Makes a single file, which then stands for each of the `count` stills.
  return libraryWith(count, '.DNG', async (folder) => {
    const noise = { type: 'gaussian', mean: 128, sigma: 20 } as const;
    // Noise gives the JPEG detail to hold; a plain grey would shrink to very little and decode too
    // easily.
    const grain = sharp({ create: { width: 1200, height: 800, channels: 3, background: 'grey', noise } });
    // The grain is enlarged from 1200 × 800, so a size of the same 3:2 shape, such as 8256 × 5504,
    // uses the whole of it.
    const preview = await sharp(await grain.tiff({ compression: 'none' }).toBuffer())
      .resize(size.width, size.height)
      .jpeg({ quality: 75 })
      .toBuffer();
    // Two values rise across and down the picture, and the third varies at random from 0.1 to 0.2,
    // so that no area is flat.
    const scene = (x: number, y: number) => [x / 2, y / 2, 0.1 + Math.random() / 10] as const;
    const file = path.join(folder, 'large.dng');
    writeFileSync(file, syntheticDng({ ...size, scene, preview }));
    return () => file;
  });
}

/** The beginning of a script for the page. It opens the first file in the editor. */
export const openingEditor = (count: number) => `
  ${findingPhotos(count)}
  const until = async (isThere) => { do await wait(4); while (!isThere()); };
  const area = () => document.querySelector('[data-preview-area="' + shownName() + '"]');
  const hasPicture = () => parseFloat(area()?.querySelector('[data-edited-picture]').style.width) > 0;
  const isDeveloped = () => area()?.ariaBusy === 'false';
  await wait(3000);
  store().openViewer(photos().find(({ fileName }) => fileName === 'A_0000.DNG'));
  await until(() => document.querySelector('.still-preview-root'));
  dispatchEvent(new Event('kivoma-open-edit'));
  await until(isDeveloped);`;

/** In seconds, each the median of some tries. */
interface EditorTimes {
  /**
   * From the input event until the microtasks already waiting have run; the frame that follows is
   * not included.
   */
  sliderStep: number;
  /**
   * Ends as soon as the picture has a width, whether or not the still is developed by then.
   */
  firstPicture: number;
  /** Of a still that was developed ahead, so without the helper's time. */
  developed: number;
  /**
   * Of the same still that the next key press opens, taken before that press.
   */
  bareFetchAndUpload: number;
}

/**
 * The editor opens on A_0000 and each round steps on by one, so three rounds need four files. The
 * script appends the number to `A_000`, which gives the right name up to 9 only.
 */
const ROUNDS = 3;

/**
 * Each round waits until the next still is developed, times a bare fetch and upload of it, and
 * only then presses the arrow; without that wait, `developed` would include the helper's work.
 * Both times of a press have the same start. A first slider step goes unmeasured, so that what
 * changes only once is over. Then come 38 steps, from 0.04 to 0.78. Each must draw exactly once
 * and change nothing in the document outside the slider's own row, or the run fails: a fast step
 * that skipped its draw would prove nothing.
 */
const measuring = `
  const times = { sliderStep: [], firstPicture: [], developed: [], bareFetchAndUpload: [] };
  /** Asking for the next file joins the order that the editor has given for it. */
  const untilNextIsDeveloped = async (number) => {
    const next = photos().find(({ fileName }) => fileName === 'A_000' + number + '.DNG').filePath;
    vexaAPI.pixelsDiscard((await vexaAPI.editmodeRaw16Generic(next)).pixels);
    await wait(1000);
    return next;
  };

  for (let round = 1; round <= ${ROUNDS}; round++) {
    times.bareFetchAndUpload.push(await pageScript.timeFetchAndUpload(await untilNextIsDeveloped(round)));
    await wait(1000);
    const start = performance.now();
    press('ArrowRight');
    await until(hasPicture);
    times.firstPicture.push(performance.now() - start);
    await until(isDeveloped);
    times.developed.push(performance.now() - start);
  }

  const row = document.querySelector('[data-slider="exposure"]');
  const input = row.querySelector('input');
  const slideTo = async (value) => {
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value').set.call(input, value);
    const start = performance.now();
    input.dispatchEvent(new Event('input', { bubbles: true }));
    await null;
    return performance.now() - start;
  };
  await slideTo(0.01);
  await wait(2000);
  let draws = 0;
  const { drawArrays } = WebGL2RenderingContext.prototype;
  WebGL2RenderingContext.prototype.drawArrays = function (...given) { draws++; drawArrays.apply(this, given); };
  let records = [];
  const changes = new MutationObserver((more) => records.push(...more));
  for (let step = 2; step < 40; step++) {
    await frame();
    draws = 0;
    records = [];
    changes.observe(document.body, { subtree: true, childList: true, attributes: true, characterData: true });
    times.sliderStep.push(await slideTo(step / 50));
    const other = [...records, ...changes.takeRecords()].find(({ target }) => !row.contains(target));
    changes.disconnect();
    if (other) throw new Error('A slider step has changed ' + (other.target.outerHTML ?? other.target.textContent).slice(0, 200));
    if (draws !== 1) throw new Error('A slider step took ' + draws + ' draws');
  }
  return Object.fromEntries(Object.entries(times).map(([name, tries]) => [name, median(tries)]));`;

/**
 * Holds the promise and not its result, so that figures asked for at the same time share one run.
 * A failed run is kept as well, and fails them all.
 */
let times: Promise<EditorTimes> | undefined;

/** At 45 megapixels, measured once for all figures. */
function timeEditor(): Promise<EditorTimes> {
  // The bundle goes ahead of the rest in the page's script, because the measuring calls its
  // `pageScript`.
  times ??= Promise.all([
    bundleForPage('windows/editor/surface/testing/bareUpload.page.ts'),
    libraryWithRaws(ROUNDS + 1, { width: 8256, height: 5504 }),
  ]).then(([prelude, userData]) =>
    inPage<EditorTimes>(
      `${prelude}; (async () => { ${openingEditor(ROUNDS + 1)} ${measuring} })()`,
      userData,
    ),
  );
  return times;
}

export const figures = {
  editorFirstPicture: {
    name: 'Editor: key to the first picture of 45 MP',
    atMost: 0.3,
    measure: async () => ({ value: (await timeEditor()).firstPicture }),
  },
  editorDeveloped: {
    name: 'Editor: key to 45 MP that were developed ahead',
    against: 'a bare fetch and upload',
    atMost: 1.3,
    // Both numbers come from the same rounds and the same stills, so a slow machine affects the
    // two alike.
    async measure() {
      const { developed, bareFetchAndUpload } = await timeEditor();
      return { value: developed, reference: bareFetchAndUpload };
    },
  },
  editorSliderStep: {
    name: 'Editor: script of a slider step',
    atMost: 0.004,
    measure: async () => ({ value: (await timeEditor()).sliderStep }),
  },
} satisfies Figures;
