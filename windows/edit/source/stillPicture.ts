import type { Size } from '../../../common/base/size.ts';
import type { AppleRawProbeResult, RawDeveloperReport } from '../../../common/decoding/rawDecoding.ts';
import type { RawCameraMatch } from '../../../common/edit/cameraMatch.ts';
import type { CropRect } from '../../../common/edit/crop.ts';
import type { EditEngine } from '../../../common/edit/engine.ts';
import { loadNormalizedPreview, uprightPreviewUrl } from '../../still/index.ts';
import type { RenderImage, RenderSource } from '../renderSource.ts';

/** The upright pixels of a still before its edit, and what their decoder has reported about them. */
export interface StillPicture<Source extends RenderSource = RenderSource> {
  /** The engine that has made the pixels: `jpg` for every 8-bit picture. */
  readonly engine: EditEngine;
  readonly source: Source;
  /** A preview at a fraction of its size, which no finished picture is made from. */
  readonly isReduced?: boolean;
  /** The still's own size, where its preview is smaller. */
  readonly fullSize?: Size;
  /** The part that the camera has kept, in a picture of the whole sensor. */
  readonly cameraCrop?: CropRect | null;
  /** At full strength, whatever amount the user has chosen. */
  readonly cameraMatch?: RawCameraMatch | null;
  /** Only under the engine `libraw`. */
  readonly developer?: RawDeveloperReport;
  readonly appleRaw?: AppleRawProbeResult;
}

export type PreviewPicture = StillPicture<RenderImage>;

/** The still itself, or a RAW file's embedded JPEG. Rejects when there is none to be had. */
export async function loadPreviewPicture(sourcePath: string): Promise<PreviewPicture> {
  const loaded = await loadNormalizedPreview(sourcePath);
  if (loaded.failure) throw new Error(`There is no preview (${loaded.failure})`);
  const image = Object.assign(new Image(), { crossOrigin: 'anonymous', src: uprightPreviewUrl(loaded) });
  await image.decode();
  return { engine: 'jpg', source: image };
}

/** About what a display shows of a fitted picture. */
const QUICK_EDGE = 2000;

/**
 * A smaller preview, for a first look or for measuring. A JPEG decodes much faster to a half, a quarter or an eighth of
 * its size, and leaves the GPU free for the decode that follows.
 */
export async function loadQuickPreviewPicture(sourcePath: string): Promise<PreviewPicture> {
  const loaded = await loadNormalizedPreview(sourcePath);
  const divisor = [8, 4, 2].find(
    (each) => Math.max(loaded.displayWidth, loaded.displayHeight) / each >= QUICK_EDGE,
  );
  if (!divisor) return loadPreviewPicture(sourcePath);

  const response = await fetch(uprightPreviewUrl(loaded));
  if (!response.ok) throw new Error(`The preview was refused with status ${response.status}`);
  const decoder = new ImageDecoder({
    data: await response.arrayBuffer(),
    type: 'image/jpeg',
    desiredWidth: Math.ceil(loaded.displayWidth / divisor),
    desiredHeight: Math.ceil(loaded.displayHeight / divisor),
  });
  using owned = new DisposableStack();
  owned.defer(() => decoder.close());
  const { image } = await decoder.decode();
  owned.defer(() => image.close());
  const fullSize = { width: loaded.displayWidth, height: loaded.displayHeight };
  return { engine: 'jpg', source: await createImageBitmap(image), isReduced: true, fullSize };
}
