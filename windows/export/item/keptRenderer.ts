// All exports of a run are drawn by the same renderer. Creating a WebGL context, building its programs and reserving
// memory for the picture can take longer than drawing the picture.
import type { RepairPatch } from '../../../common/edit/pixelRect.ts';
import { EditRenderer, type RenderSource } from '../../edit/index.ts';

/** After this time without a drawing, GPU memory is released: the run has ended, or waits for the user's answer. */
const IDLE_MS = 5000;

let idle: EditRenderer | null = null;
let idleTimer: ReturnType<typeof setTimeout> | undefined;

export async function withRenderer<Drawn>(
  source: RenderSource,
  repairs: readonly RepairPatch[] | undefined,
  draw: (renderer: EditRenderer) => Promise<Drawn>,
): Promise<Drawn> {
  using owned = new DisposableStack();
  const kept = takeIdle();
  const renderer = owned.use(kept ?? (await EditRenderer.offscreen(source)));
  if (kept) await kept.setSource(source);
  renderer.setRepairs(repairs ?? []);
  const drawn = await draw(renderer);
  renderer.clearSource();
  owned.move();
  keep(renderer);
  return drawn;
}

function takeIdle(): EditRenderer | null {
  const taken = idle;
  idle = null;
  clearTimeout(idleTimer);
  if (!taken?.isLost) return taken;
  taken.dispose();
  return null;
}

function keep(renderer: EditRenderer): void {
  takeIdle()?.dispose();
  idle = renderer;
  idleTimer = setTimeout(() => takeIdle()?.dispose(), IDLE_MS);
}
