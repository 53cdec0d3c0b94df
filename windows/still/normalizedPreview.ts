import { LruCache } from '../../common/base/lruCache.ts';
import type { PreviewFailure, PreviewShape } from '../../common/library/preview.ts';
import { mediaUrl } from '../platform/index.ts';

/** The large preview of a still. */
export interface LoadedPreview extends PreviewShape {
  /** Its address; empty when there is none, and `failure` says why. */
  src: string;
  failure?: PreviewFailure;
}

/** Room for the shown still and both its neighbours. */
const NORMALIZED_PREVIEW_CACHE_MAX = 4;

const NO_PREVIEW = { src: '', sourceOrientation: 1, pixelsUpright: true, displayWidth: 0, displayHeight: 0 };

/** Requests by source path, whether answered or not. */
export const normalizedPreviewCache = new LruCache<Promise<LoadedPreview>>(
  () => NORMALIZED_PREVIEW_CACHE_MAX,
);

/** A request that fails is forgotten, and so is the answer that a file is away: its card may come back. */
export function loadNormalizedPreview(filePath: string): Promise<LoadedPreview> {
  const known = normalizedPreviewCache.get(filePath);
  if (known) return known;

  const request = requestPreview(filePath);
  const forget = () => normalizedPreviewCache.delete(filePath);
  request.then(({ failure }) => failure === 'missing' && forget(), forget);
  normalizedPreviewCache.set(filePath, request);
  return request;
}

async function requestPreview(filePath: string): Promise<LoadedPreview> {
  const answer = await window.vexaAPI.preparePreview(filePath);
  if (!answer.ok) return { ...NO_PREVIEW, failure: answer.failure };
  const { ok: _, version, ...shape } = answer;
  return { ...shape, src: `${mediaUrl(filePath)}?preview=${version}` };
}

/** The EXIF orientation that the pixels still need. */
export const pendingOrientationOf = ({
  pixelsUpright,
  sourceOrientation,
}: Pick<PreviewShape, 'pixelsUpright' | 'sourceOrientation'>) => (pixelsUpright ? 1 : sourceOrientation);

/** The preview as every edit wants it: upright. The main process turns the pixels when the address is loaded. */
export const uprightPreviewUrl = (preview: LoadedPreview): string =>
  pendingOrientationOf(preview) > 1 ? `${preview.src}&upright` : preview.src;
