/*
 * Counts how often the editor draws to the screen in its busiest frame while a knob turns fast. A
 * script in the window wraps drawArrays and answers a port; turnKnob then plays the controller
 * over a WebSocket at that port and reads the highest count at the end.
 */
import { inApplication } from './application.ts';
import { libraryWithRaws, openingEditor } from './editorRun.ts';
import type { Figures } from './figure.ts';

/** Answers the bridge's port. Draws for the histogram don't count: they go to a buffer of their own. */
const watchingDraws = `(async () => {
  ${openingEditor(1)}
  let draws = 0;
  const { drawArrays } = WebGL2RenderingContext.prototype;
  WebGL2RenderingContext.prototype.drawArrays = function (...given) {
    if (!this.getParameter(this.FRAMEBUFFER_BINDING)) draws++;
    drawArrays.apply(this, given);
  };
  globalThis.mostDraws = 0;
  (async () => { for (;;) { await frame(); mostDraws = Math.max(mostDraws, draws); draws = 0; } })();
  return vexaAPI.loupedeckGetPort();
})()`;

export const figures = {
  knobTurn: {
    name: 'Controller: busiest frame during 200 fast ticks',
    atMost: 1,
    unit: 'draws',
    async measure() {
      const userData = await libraryWithRaws(1, { width: 6000, height: 4000 });
      return { value: await inApplication(turnKnob, watchingDraws, userData) };
    },
  },
} satisfies Figures;

async function turnKnob({ BrowserWindow }: typeof import('electron'), script: string): Promise<number> {
  const page = BrowserWindow.getAllWindows()[0]?.webContents;
  const plugin = new WebSocket(`ws://127.0.0.1:${await page?.executeJavaScript(script)}`);
  await new Promise((resolve) => plugin.addEventListener('open', resolve));
  // The listener is in place before the first tick, so the message can't be missed. 200 ticks of
  // -1 have to end at -20.0°, which is 0.1° a tick.
  const isReported = new Promise((resolve) =>
    plugin.addEventListener('message', ({ data }) => data.includes('"-20.0°"') && resolve(true)),
  );
  for (let tick = 0; tick < 200; tick++) {
    // Ticks about 2 ms apart put several into one frame of 16.7 ms, so drawing for each tick would
    // exceed the limit.
    await new Promise((resolve) => setTimeout(resolve, 2));
    plugin.send(JSON.stringify({ type: 'knob-delta', key: 'rotation', delta: -1 }));
  }
  await isReported;
  const mostDraws = await page?.executeJavaScript('mostDraws');
  // Zero would keep the limit of one draw, though nothing was measured.
  if (!mostDraws) throw new Error('The knob drew nothing');
  return mostDraws;
}
