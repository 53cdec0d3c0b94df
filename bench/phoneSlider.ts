/*
 * Measures what lies between a move of the phone's slider and the new picture, apart from drawing
 * and encoding it. Scripts in two pages keep the times: the phone's page times whole moves, the
 * editor window its drawing and JPEG encoding. The median of one is then subtracted from the
 * median of the other.
 */
import { rmSync } from 'node:fs';
import { median } from 'es-toolkit';
import { launchApplication } from '../tests/support/launchApplication.ts';
import { launchPhones } from '../tests/support/phone.ts';
import { startRemoteServer } from '../tests/support/remoteServer.ts';
import type { Figures } from './figure.ts';
import { libraryWithPhotos } from './viewerRun.ts';

/** In the hidden editor: how long each picture for a phone takes, from its first drawing command to its JPEG. */
const timingDrawAndEncode = `{
  const [gl, canvas] = [WebGL2RenderingContext.prototype, HTMLCanvasElement.prototype];
  const [{ drawArrays }, { toDataURL }] = [gl, canvas];
  let start;
  globalThis.drawAndEncodeTimes = [];
  gl.drawArrays = function (...args) {
    start ??= performance.now();
    queueMicrotask(() => (start = undefined));
    return drawArrays.apply(this, args);
  };
  canvas.toDataURL = function (...args) {
    const jpeg = toDataURL.apply(this, args);
    drawAndEncodeTimes.push(performance.now() - start);
    return jpeg;
  };
}`;

/** On the phone: from a move of the slider until the frame with the new picture is drawn. */
const timingMoves = (count: number) => `(async () => {
  const slider = document.querySelector('input[aria-label="Light"]');
  const shown = () => document.querySelector('.picture img');
  const times = [];
  for (let move = 1; move <= ${count}; move++) {
    await new Promise((resolve) => setTimeout(resolve, 1500));
    const [before, start] = [shown(), performance.now()];
    slider.value = Number(slider.value) + 0.1;
    slider.dispatchEvent(new Event('input'));
    do await new Promise(requestAnimationFrame); while (shown() === before);
    times.push(performance.now() - start);
  }
  return times;
})()`;

export const figures = {
  phoneSlider: {
    name: 'Phone: slider to picture, less one draw and encode',
    atMost: 0.15,
    async measure() {
      const userData = await libraryWithPhotos(1);
      try {
        // Without `await` here, the folder would be removed while the application still runs on
        // it.
        return { value: await secondsBeyondDrawing(userData) };
      } finally {
        rmSync(userData, { recursive: true, force: true });
      }
    },
  },
} satisfies Figures;

async function secondsBeyondDrawing(userData: string): Promise<number> {
  // Disposal runs in reverse order, the phones first and then the application, and both are done
  // before the caller removes the folder.
  await using running = await launchApplication({ userData });
  await using phones = await launchPhones();
  // The phone is opened only once the photo is in the window's list. This looks twice a second and
  // gives up after two minutes.
  await running.page.waitForFunction(
    () =>
      Object(globalThis)
        .__kivoFileStore?.getState()
        .files.some(({ fileName = '' }) => fileName === 'A_0000.JPG'),
    null,
    { polling: 500, timeout: 120_000 },
  );
  // The filter is in the page's storage before its own scripts run, so that the phone starts with
  // this one photo instead of the whole library.
  const { page, card, button } = await phones.open((await startRemoteServer(running.page)).url, (opened) =>
    opened.addInitScript(`localStorage.kivoRemoteFiltersV1 = '{"fileName":"A_0000.JPG"}'`),
  );
  await card('A_0000').tap();
  // Waiting for the window begins before the tap, so that its event can't be missed.
  const [editor] = await Promise.all([running.app.waitForEvent('window'), button('Edit').tap()]);
  // Three moves to warm up, whose times are dropped. The timing in the editor is installed only
  // afterwards, so their pictures aren't counted there either.
  await page.evaluate(timingMoves(3));
  await editor.evaluate(timingDrawAndEncode);
  const whole = median(await page.evaluate<number[]>(timingMoves(9)));
  const drawAndEncode = median(await editor.evaluate<number[]>('drawAndEncodeTimes'));
  console.log(`  ${whole.toFixed()} ms in all, ${drawAndEncode.toFixed()} ms of them to draw and encode`);
  // With 180 ms in all and 60 ms to draw and encode, this answers 0.12, which is within the limit.
  return (whole - drawAndEncode) / 1000;
}
