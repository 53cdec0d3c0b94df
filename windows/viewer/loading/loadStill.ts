import { delay } from 'es-toolkit';
import { markResponseTrace } from '../../edit/index.ts';
import { type LoadedPreview, loadNormalizedPreview, pendingOrientationOf } from '../../still/index.ts';
import { loadEditedPicture } from '../edited/editedPicture.ts';
import { decodePreview } from '../picture/decodedPictures.ts';
import { type ShownStill, useViewerStore } from '../viewerStore.ts';
import { applyFirstZoom } from '../zoom/zoomActions.ts';
import { refreshMetadata } from './refreshMetadata.ts';

/** After this time the viewer says that the file is slow. A picture that comes later is still shown. */
const SLOW_AFTER_MS = 30_000;

export interface StillRequest extends Pick<ShownStill, 'path' | 'sourcePath'> {
  /** The editor draws the picture itself, and only needs its address. */
  purpose: 'original' | 'edited' | 'editor';
}

/** Brings a still into the viewer's store, beginning after `waitMs`. Nothing changes there once the signal is aborted. */
export async function loadStill(request: StillRequest, waitMs: number, signal: AbortSignal): Promise<void> {
  const update = (change: Partial<ShownStill>) => {
    if (!signal.aborted)
      useViewerStore.setState(({ still }) => ({ still: still && { ...still, ...change } }));
  };
  const timer = setTimeout(update, SLOW_AFTER_MS, { failure: 'slow' });
  try {
    if (waitMs > 0) await delay(waitMs, { signal });
    void refreshMetadata(request.sourcePath, signal);
    const preview = await loadNormalizedPreview(request.sourcePath);
    signal.throwIfAborted();
    update({ preview });
    if (request.purpose === 'editor') return;

    const { picture, failure } = await pictureOf(request, preview, signal);
    signal.throwIfAborted();
    update({ picture, failure });
    applyFirstZoom();
    if (picture)
      markResponseTrace('preview', request.path, 'full-display', {
        source: picture.row ? 'edited' : 'original',
      });
  } catch (error) {
    if (!signal.aborted) console.warn(`[viewer] ${request.sourcePath}:`, error);
    update({ failure: 'damaged' });
  } finally {
    clearTimeout(timer);
  }
}

async function pictureOf(
  { path, sourcePath, purpose }: StillRequest,
  preview: LoadedPreview,
  signal: AbortSignal,
): Promise<Pick<ShownStill, 'picture' | 'failure'>> {
  if (purpose === 'edited') {
    const picture = await loadEditedPicture({ path, sourcePath, preview }, signal);
    signal.throwIfAborted();
    if (picture) return { picture };
  }
  if (preview.failure) return { failure: preview.failure };

  const decoded = await decodePreview(sourcePath, preview);
  if ('levels' in decoded) return { picture: { ...decoded, orientation: pendingOrientationOf(preview) } };
  console.warn(`[viewer] ${sourcePath}: ${decoded.error}`);
  return { failure: decoded.failure };
}
