/** The canvas on which the open still is drawn. It follows the editor's store, and knows nothing of React. */
import type { RepairPatch } from '../../../common/edit/pixelRect.ts';
import {
  EditRenderer,
  getSourceSize,
  isRaw16,
  type ShownStill,
  type StillPicture,
} from '../../edit/index.ts';
import { isRemoteEditWorkerWindow } from '../../platform/index.ts';
import { useEditor, watchEditor } from '../session/editorStore.ts';
import { effectivePreviewModeOf } from '../session/selectors.ts';
import { keepCanvasDrawn } from './drawCanvas.ts';
import { keepHistogram } from './histogram.ts';
import { liveDrawingOf } from './shown.ts';

let live: { renderer: EditRenderer; redraw: () => void } | undefined;

/** Fills `host` with a canvas: a new one at each change between SDR and HDR. Returns its cleanup. */
export function startLiveSurface(host: HTMLElement): () => void {
  return watchEditor(
    (state) => [effectivePreviewModeOf(state)],
    (state) => {
      const life = new AbortController();
      const canvas = host.appendChild(document.createElement('canvas'));
      void runOnCanvas(canvas, effectivePreviewModeOf(state) === 'hdr', life.signal);
      return () => {
        life.abort();
        canvas.remove();
        useEditor.setState({ gpu: 'starting', picture: null });
      };
    },
  );
}

async function runOnCanvas(canvas: HTMLCanvasElement, wantsHdr: boolean, signal: AbortSignal): Promise<void> {
  try {
    const noteContext = () => useEditor.setState({ gpu: renderer.isWebGL2 ? 'webgl2' : 'webgl1' });
    const renderer = await EditRenderer.onCanvas(canvas, {
      wantsHdr,
      signal,
      onLost: noteLoss,
      onRestored: noteContext,
    });
    if (signal.aborted) return renderer.dispose();
    console.log(
      `[EditMode] canvas init: previewMode=${wantsHdr ? 'hdr' : 'sdr'} hdrActive=${renderer.isHdr}`,
    );

    const owned = new DisposableStack();
    signal.addEventListener('abort', () => owned.dispose());
    owned.use(renderer);
    noteContext();
    const { redraw, stop } = keepCanvasDrawn(renderer, canvas);
    owned.defer(stop);
    if (!isRemoteEditWorkerWindow()) owned.defer(keepHistogram(renderer));
    owned.defer(keepPictureUploaded(renderer));
    live = { renderer, redraw };
    owned.defer(() => {
      live = undefined;
    });
  } catch (error) {
    if (signal.aborted) return;
    console.error('[EditMode] there is no drawing surface:', error);
    useEditor.setState({ gpu: 'none' });
  }
}

/**
 * A picture is too large for the graphics card if the card is reset twice within this time while it holds the picture.
 */
const BREAKDOWN_MS = 120_000;
/** Every graphics card can take pictures with fewer pixels than this. When one of them is lost, it isn't the cause. */
const LARGE_PIXELS = 2 ** 26;
const lostAt = new WeakMap<StillPicture, number>();

/** A picture that breaks the graphics card down again and again would hold up all others, so it is given up. */
function noteLoss(): void {
  useEditor.setState({ gpu: 'lost' });
  const { loadedPicture } = useEditor.getState();
  if (!loadedPicture || pixelCountOf(loadedPicture) < LARGE_PIXELS) return;
  const before = lostAt.get(loadedPicture) ?? -Infinity;
  lostAt.set(loadedPicture, Date.now());
  if (Date.now() - before > BREAKDOWN_MS) return;
  console.error('[EditMode] the picture is too large for the graphics card');
  // Otherwise the restored context would load the picture again.
  live?.renderer.clearSource();
  useEditor.setState({ isTooLarge: true, ...withoutPicture(loadedPicture) });
}

function pixelCountOf({ source }: StillPicture): number {
  const { width, height } = getSourceSize(source);
  return width * height;
}

/** The embedded JPEG then stands in for a decode. */
const withoutPicture = ({ source }: StillPicture) =>
  isRaw16(source)
    ? ({ decodeStatus: 'failed', decodeKey: null } as const)
    : { preview: null, hasPreviewFailed: true };

function keepPictureUploaded(renderer: EditRenderer): () => void {
  return watchEditor(
    ({ loadedPicture, gpu }) => [loadedPicture, gpu],
    ({ loadedPicture, picture }) => {
      if (!loadedPicture) {
        renderer.clearSource();
        return useEditor.setState({ picture: null });
      }
      if (loadedPicture === picture || renderer.isLost) return;
      const run = new AbortController();
      void upload(renderer, loadedPicture, run.signal);
      return () => run.abort();
    },
  );
}

async function upload(renderer: EditRenderer, picture: StillPicture, signal: AbortSignal): Promise<void> {
  try {
    await renderer.setSource(picture.source, signal);
  } catch (error) {
    // After a loss the upload begins again with the restored context.
    if (signal.aborted || renderer.isLost) return;
    console.error('[EditMode] texImage2D failed:', error);
    useEditor.setState(withoutPicture(picture));
    return;
  }
  if (!signal.aborted) useEditor.setState({ picture });
}

/** For measuring the still, and for small pictures of it. */
export function getShownStill(): ShownStill {
  const state = useEditor.getState();
  const { preview, picture, edit } = state;
  const drawing = liveDrawingOf(state);
  const canDraw = live && !live.renderer.isLost && picture && drawing;
  return {
    preview: preview && {
      image: preview.source,
      quarterTurns: edit.baseRotationDelta90,
    },
    live: canDraw && live ? { renderer: live.renderer, source: picture.source, drawing } : null,
  };
}

/** Replaces all repairs of the picture on the canvas. The next picture needs repairs of its own. */
export function setLiveRepairs(patches: readonly RepairPatch[]): void {
  live?.renderer.setRepairs(patches);
  live?.redraw();
  for (const listener of repairListeners) listener();
}

const repairListeners = new Set<() => void>();

/** Repairs are the one change of the picture that the store doesn't know of. Returns its cleanup. */
export function onLiveRepairs(listener: () => void): () => void {
  repairListeners.add(listener);
  return () => void repairListeners.delete(listener);
}
