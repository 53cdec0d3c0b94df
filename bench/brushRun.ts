// The healing brush in the editor, on a RAW file of 45 megapixels.
import { range } from 'es-toolkit';
import sharp from 'sharp';
import { bundleForPage } from '../tests/support/pageScript.ts';
import { inApplication } from './application.ts';
import { libraryWithRaws, openingEditor } from './editorRun.ts';
import type { Figures } from './figure.ts';

interface BrushRun {
  /** In seconds, from the release of one of the last among twenty spots until the draw that shows it healed begins. */
  heal: number;
  /** In seconds, for a move of the largest brush. */
  move: number;
  /** In seconds, for the stored masks of ten regions. */
  reading: number;
  /** In gigabytes: the most that the window has taken beyond the picture, while it painted or read ten regions. */
  memory: number;
}

const opening = `(async () => { ${openingEditor(1)} await wait(5000);
  const point = (type, u, v) => {
    const layer = document.querySelector('[data-brush-layer]');
    const { left, top, width, height } = layer.getBoundingClientRect();
    const place = { clientX: left + u * width, clientY: top + v * height };
    layer.dispatchEvent(new PointerEvent(type, { ...place, pointerId: 1, isPrimary: true, bubbles: true }));
  };
  let drawnAt = 0;
  const { drawArrays } = WebGL2RenderingContext.prototype;
  WebGL2RenderingContext.prototype.drawArrays = function (...given) {
    if (!this.canvas.closest?.('[data-brush-mask]')) drawnAt ||= performance.now();
    drawArrays.apply(this, given);
  };
  const nextDraw = async () => {
    await until(() => drawnAt);
    return drawnAt;
  };
  const heal = async (u, v) => {
    point('pointerdown', u, v);
    await wait(700);
    drawnAt = 0;
    const start = performance.now();
    point('pointerup', u, v);
    return (await nextDraw()) - start;
  };

  globalThis.paintTenRegions = async () => {
    const [heals, moves] = [[], []];
    for (let region = 0; region < 10; region++) {
      press('/');
      await wait(700);
      for (const v of [0.1, 0.9]) heals.push(await heal(0.05 + region / 10, v));
      press('Enter');
    }
    press('/');
    for (let step = 0; step < 63; step++) press(']');
    await wait(700);
    point('pointerdown', 0.1, 0.5);
    for (let step = 1; step < 100; step++) {
      await frame();
      const start = performance.now();
      point('pointermove', 0.1 + step / 200, 0.5);
      moves.push(performance.now() - start);
    }
    press('Delete');
    press('Enter');
    return { heal: median(heals.slice(-5)), move: median(moves) };
  };
})()`;

const SIZE = { width: 8256, height: 5504 };

/** As another writer stores it: with four bytes for each pixel. */
async function foreignMask(index: number): Promise<string> {
  const [left, top] = [100 + index * 800, 200];
  const png = await sharp({ create: { width: 48, height: 48, channels: 4, background: 'red' } })
    .extend({ left, top, right: SIZE.width - left - 48, bottom: SIZE.height - top - 48, background: '#0000' })
    .png()
    .toBuffer();
  return png.toString('base64');
}

let run: Promise<BrushRun> | undefined;

/** Measured once for all figures. */
function runBrush(): Promise<BrushRun> {
  run ??= Promise.all([
    bundleForPage('windows/brush/testing/timedRepairs.page.ts'),
    libraryWithRaws(1, SIZE),
    Promise.all(range(10).map(foreignMask)),
  ]).then(([bundle, userData, foreignMasks]) =>
    inApplication(measure, { bundle, opening, foreignMasks }, userData),
  );
  return run;
}

async function measure(
  { BrowserWindow }: typeof import('electron'),
  given: { bundle: string; opening: string; foreignMasks: string[] },
): Promise<BrushRun> {
  const page = BrowserWindow.getAllWindows()[0]?.webContents;
  const { execFileSync } = process.getBuiltinModule('child_process');
  const gigabytes = () =>
    Number(execFileSync('ps', ['-o', 'rss=', '-p', `${page?.getOSProcessId()}`])) * 1024e-9;
  const withGrowth = async (script: string) => {
    const before = gigabytes();
    let peak = before;
    const watch = setInterval(() => {
      peak = Math.max(peak, gigabytes());
    }, 100);
    const result = await page?.executeJavaScript(script).finally(() => clearInterval(watch));
    return { result, growth: peak - before };
  };

  await page?.executeJavaScript(given.opening);
  const painted = await withGrowth('paintTenRegions()');
  // The script that reads the masks must not be the one that has made them, as after a restart.
  await page?.executeJavaScript(`${given.bundle}; globalThis.masks = pageScript.tenMasks(); ${given.bundle}`);
  const read = await withGrowth('pageScript.secondsToRead(masks)');
  const foreign = await withGrowth(`pageScript.secondsToRead(${JSON.stringify(given.foreignMasks)})`);
  const memory = Math.max(painted.growth, read.growth, foreign.growth);
  return { ...painted.result, reading: read.result, memory };
}

export const figures = {
  brushMove: {
    name: 'Brush: a move of the largest brush, 45 MP',
    atMost: 0.008,
    measure: async () => ({ value: (await runBrush()).move }),
  },
  brushHeal: {
    name: 'Brush: release to drawing the healed spot',
    atMost: 0.2,
    measure: async () => ({ value: (await runBrush()).heal }),
  },
  brushMemory: {
    name: 'Brush: memory for ten regions in 45 megapixels',
    atMost: 0.3,
    unit: 'GB',
    measure: async () => ({ value: (await runBrush()).memory }),
  },
  brushStoredMasks: {
    name: 'Brush: read ten stored regions of 45 megapixels',
    atMost: 1,
    measure: async () => ({ value: (await runBrush()).reading }),
  },
} satisfies Figures;
