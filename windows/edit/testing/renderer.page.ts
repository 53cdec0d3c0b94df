/** Bundled and run in a page by tests/support/rendererPage.ts. */
import type { Size } from '../../../common/base/size.ts';
import { DEFAULT_EDIT, editToDraw } from '../../../common/edit/edit.ts';
import { type Drawing, drawingOf, outputSizeOf } from '../drawing.ts';
import { EditRenderer } from '../editRenderer.ts';
import { getSourceSize, type Raw16RenderSource, type RenderSource } from '../renderSource.ts';
import { applyHandicap, intercept } from './handicap.ts';
import type { RendererScript, TestPicture, TestRender, TestSource } from './rendererScript.ts';
import { timeNeutralEdit } from './timeNeutralEdit.ts';

const GREY = 128;

export const rendererScript: RendererScript = {
  async render(testSource, renders, handicap = {}) {
    // Comes before any context is created, so that the renderer meets the handicap from its first
    // call. Disposal runs in reverse: the renderer goes first, and then the real methods return,
    // even after an error.
    using _handicap = applyHandicap(handicap);
    const source = await sourceOf(testSource);
    const canvas = document.createElement('canvas');
    const isLive = renders.some(({ output }) => output === 'live');
    // A single live output puts all renders on the visible canvas, whose renderer gets its source
    // separately. Otherwise the offscreen renderer takes it on creation.
    using renderer = isLive ? await EditRenderer.onCanvas(canvas) : await EditRenderer.offscreen(source);
    if (isLive) await renderer.setSource(source);
    const pictures: TestPicture[] = [];
    for (const render of renders) pictures.push(await renderOne(renderer, canvas, source, render));
    return pictures;
  },

  async useLiveSurface() {
    const canvas = document.createElement('canvas');
    const events: string[] = [];
    const [lost, restored] = [Promise.withResolvers<void>(), Promise.withResolvers<void>()];
    using renderer = await EditRenderer.onCanvas(canvas, {
      onLost: lost.resolve,
      onRestored: restored.resolve,
    });
    const size = { width: 8, height: 4 };
    const source = greySource(size);
    const plain = drawingOf(DEFAULT_EDIT);
    const brighter = { ...plain, params: { ...plain.params, exposure: 1 } };
    // The first and the eighth pixel: bytes 28 to 31 end the top row of a picture 8 pixels wide.
    const ends = ({ data }: ImageData) => [[...data.slice(0, 4)], [...data.slice(28, 32)]];
    // Reads the canvas in the same task as the draw, because a WebGL canvas need not keep its
    // content once the page has been composited. A refused draw is noted, and whatever the canvas
    // then holds is still returned.
    const show = (drawing: Drawing, view = {}) => {
      if (!renderer.draw(drawing, { size, ...view })) events.push('not drawn');
      return ends(pixelsOf(canvas));
    };

    await renderer.setSource(source);
    const red = new Uint8Array(4 * 4 * 4).map((_, index) => (index % 4 === 0 || index % 4 === 3 ? 255 : 0));
    // Covers the right half only, so that the two ends differ: grey at the left, red at the right.
    renderer.setRepairs([{ rect: { x: 4, y: 0, w: 4, h: 4 }, rgba: red }]);
    const drawn = show(plain);
    // This region lies wholly in the repaired half, so both ends come from there.
    const zoomedToRight = show(plain, { region: { x: 0.75, y: 0, w: 0.25, h: 0.25 } });
    renderer.setRepairs([]);
    // Asks for the left half only, without repairs and with more exposure, so the right end tells
    // what becomes of the rest. The read-back that follows gives the same drawing in full.
    const leftRedrawn = show(brighter, { visible: { x: 0, y: 0, w: 0.5, h: 0.5 } });
    const readBack = ends(renderer.readPixels(brighter, size));

    // Set before the loss and not again after it, like the source: the draw after the restoration
    // shows whether both have come back.
    renderer.setRepairs([{ rect: { x: 0, y: 0, w: 4, h: 4 }, rgba: red }]);
    const control = canvas.getContext('webgl2')?.getExtension('WEBGL_lose_context');
    control?.loseContext();
    await lost.promise;
    show(plain);
    // Waits for a later task, since a context can't be restored until its loss event has been
    // fully handled, and the promise may resume during that.
    setTimeout(() => control?.restoreContext());
    await restored.promise;
    const afterLoss = show(plain);

    // Not awaited, so that the newer source overtakes it. If the older one is rejected, the name
    // of its error joins the events and the run goes on.
    const older = renderer.setSource(greySource(size, 10)).catch((error) => events.push(error.name));
    await Promise.all([older, renderer.setSource(greySource(size, 200))]);
    const replaced = show(plain);
    renderer.clearSource();
    const cleared = show(plain);
    await renderer.setSource(source);
    const refilled = show(plain);
    renderer.clearSource();
    // Another shape with as many pixels as before, 16 by 2 against 8 by 4, so a comparison of data
    // lengths alone would not notice the change.
    await renderer.setSource(greySource({ width: 16, height: 2 }, 200));
    const ofOtherSize = show(plain);
    return {
      shown: {
        drawn,
        zoomedToRight,
        leftRedrawn,
        readBack,
        restored: afterLoss,
        replaced,
        cleared,
        refilled,
        ofOtherSize,
      },
      events,
    };
  },

  async renderInARow(count, size) {
    using stack = new DisposableStack();
    const contexts: WebGL2RenderingContext[] = [];
    let liveContexts = 0;
    intercept(stack, OffscreenCanvas.prototype, 'getContext', (get, args) => {
      const context = get(...args);
      if (context instanceof WebGL2RenderingContext) contexts.push(context);
      return context;
    });
    const source = greySource(size);
    const outcomes: string[] = [];
    for (let number = 0; number < count; number++) {
      const aborter = new AbortController();
      // The remainder decides: 0 is an ordinary render, 1 is aborted right after its start, and 2
      // gets pixel data that is one byte short.
      const given = number % 3 === 2 ? { ...source, pixelData: source.pixelData.subarray(1) } : source;
      const render = renderOnce(given, aborter.signal);
      if (number % 3 === 1) aborter.abort();
      // Turns a rejection into text, so that a failed or aborted render is one more outcome and
      // does not end the loop.
      outcomes.push(await render.then((jpeg) => `${jpeg.width} x ${jpeg.height}`, String));
      // Emptying the list makes each context count once its own render is over, and only if it has
      // not been lost by then.
      liveContexts += contexts.splice(0).filter((gl) => !gl.isContextLost()).length;
    }
    return { liveContexts, outcomes };
  },

  timeNeutralEdit,

  async renderLarge(size) {
    const source = greySource(size);
    // The contrast keeps this from being a neutral edit. The source is made before the clock
    // starts, but the creation of the renderer is timed.
    const drawing = drawingOf({ ...DEFAULT_EDIT, params: { ...DEFAULT_EDIT.params, contrast: 20 } });
    const start = performance.now();
    using renderer = await EditRenderer.offscreen(source);
    await renderer.renderRgb16(drawing);
    await renderer.renderJpeg(drawing);
    return (performance.now() - start) / 1000;
  },
};

async function renderOnce(source: RenderSource, signal: AbortSignal) {
  using renderer = await EditRenderer.offscreen(source, { signal });
  // The await is needed: without it the renderer would be disposed as soon as the promise is
  // returned, in the middle of the render.
  return await renderer.renderJpeg(drawingOf(DEFAULT_EDIT), { signal });
}

async function renderOne(
  renderer: EditRenderer,
  canvas: HTMLCanvasElement,
  source: RenderSource,
  { output = 'kvr16', lensfunProfile, repairs = [], maxSize, forcedOutputSize, ...row }: TestRender,
): Promise<TestPicture> {
  const drawing = { ...drawingOf(editToDraw(row)), lensfunProfile };
  // Set for every render, since the renderer is shared: the empty default removes the patches of
  // the one before.
  renderer.setRepairs(repairs);
  if (output === 'live') {
    renderer.draw(drawing, { size: outputSizeOf(drawing, getSourceSize(source), { maxSize }) });
    return pictureOf(pixelsOf(canvas));
  }
  if (output === 'jpeg') {
    const { bytes } = await renderer.renderJpeg(drawing, { maxSize, forcedOutputSize, jpegQuality: 1 });
    return pictureOf(pixelsOf(await createImageBitmap(new Blob([bytes]))));
  }
  const { width, height, pixelData } = await renderer.renderRgb16(drawing, {
    maxSize,
    forcedOutputSize,
    outputMode: output,
  });
  return { width, height, rgb: new Uint16Array(pixelData.buffer) };
}

async function sourceOf({ width, height, rgb, encoding, cameraMatch }: TestSource): Promise<RenderSource> {
  if (encoding !== 'srgb8') {
    // `srgb16` is what remains when neither flag is set.
    const flags = { isHLG: encoding === 'hlg16', raw16LinearInput: encoding === 'linear16' };
    return {
      kind: 'nikon-raw16',
      width,
      height,
      pixelData: new Uint8Array(rgb.buffer),
      cameraMatch,
      ...flags,
    };
  }
  const pixels = new ImageData(width, height);
  pixels.data.fill(255);
  // Skips a byte after every three samples, which leaves alpha at the 255 filled in before: sample
  // 2 goes to byte 2, sample 3 to byte 4. Dividing by 257 brings 65535 back to 255.
  for (const [index, sample] of rgb.entries()) pixels.data[index + Math.floor(index / 3)] = sample / 257;
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  canvas.getContext('2d')?.putImageData(pixels, 0, 0);
  // The data URL is a PNG by default, which keeps these opaque pixels exactly as they are.
  const image = Object.assign(new Image(), { src: canvas.toDataURL() });
  await image.decode();
  return image;
}

/**
 * Six bytes a pixel, for three samples of two bytes. Both bytes of a sample are the same, so the
 * level 128 gives 128 * 257 = 32896 in either byte order.
 */
function greySource({ width, height }: Size, level = GREY): Raw16RenderSource {
  return {
    kind: 'nikon-raw16',
    width,
    height,
    pixelData: new Uint8Array(width * height * 6).fill(level),
    isHLG: false,
  };
}

function pixelsOf(image: HTMLCanvasElement | ImageBitmap): ImageData {
  // Copies to a canvas of its own, because one that already has a WebGL context gives no 2D
  // context.
  const context = new OffscreenCanvas(image.width, image.height).getContext('2d', {
    willReadFrequently: true,
  });
  if (!context) throw new Error('No 2D context');
  context.drawImage(image, 0, 0);
  return context.getImageData(0, 0, image.width, image.height);
}

function pictureOf({ width, height, data }: ImageData): TestPicture {
  return {
    width,
    height,
    rgb: Uint16Array.from(
      data.filter((_, index) => index % 4 < 3),
      (byte) => byte * 257,
    ),
  };
}
