/** The picture of the shown photo, whether it was asked for or pushed by the desktop's editor. */
import { messageOf } from '../../common/base/errors.ts';
import { getRotatedCropNaturalSize } from '../../common/edit/crop.ts';
import { isRotated90 } from '../../common/metadata/orientation.ts';
import type { PixelSize } from '../../common/metadata/pixelSize.ts';
import { PREVIEW_HEADERS, REMOTE_PREVIEW_PATH } from '../../common/remote/routes.ts';
import { element } from '../page/elements.ts';
import { isLibraryMode, screen } from '../page/screen.ts';
import { createState, update } from '../page/state.ts';
import { showFailure } from '../page/status.ts';
import { createNewestRequest, get } from '../server/requests.ts';

interface Picture {
  image: HTMLImageElement;
  /** The EXIF orientation that its pixels still need. */
  orientation: number;
  /** Whether the desktop's editor has sent it unasked. That editor goes on to push every change. */
  isPushed?: true;
}

/** The whole photo, neither cropped nor straightened. */
export interface CropFrame extends Picture {
  /** The quarter turns that its pixels hold, and how many of those are the camera's. */
  renderedTurns: number;
  sourceTurns: number;
  /** The quarter turns that were made on the page since it was rendered. */
  localTurns: number;
  /** How many turns the desktop has yet to hear of. */
  unheardTurns: number;
}

interface PictureState {
  /** The photo with its edit. */
  display: Picture | null;
  /** Covers `display` while the Crop tab is open. */
  cropFrame: CropFrame | null;
  isCropFrameComing: boolean;
  placeholder: string;
}

export const picture = createState<PictureState>({
  display: null,
  cropFrame: null,
  isCropFrameComing: false,
  placeholder: '写真を選択',
});

export const shownPicture = (): Picture | null => picture.cropFrame ?? picture.display;

/** As it stands on the screen, after all turns. */
export function displaySize(): PixelSize {
  const shown = shownPicture();
  if (!shown) return { w: 1, h: 1 };
  const turns = Number(isRotated90(shown.orientation)) + (picture.cropFrame?.localTurns ?? 0);
  return getRotatedCropNaturalSize({ w: shown.image.naturalWidth, h: shown.image.naturalHeight }, turns);
}

const previewRequest = createNewestRequest();

/**
 * Pictures are numbered as they are asked for or pushed, and none replaces a later one. A pushed picture does not
 * cancel the one before it: on a phone that decodes slowly, none would ever be shown.
 */
let newestNumber = 0;
let oldestWanted = 0;
let newestCovered: Blob | undefined;
let reloads: ReturnType<typeof setTimeout>[] = [];

function cancelLoads(): void {
  previewRequest.abort();
  oldestWanted = ++newestNumber;
}

function cancelReloads(): void {
  reloads.forEach(clearTimeout);
}

export function clearPicture(): void {
  cancelLoads();
  cancelReloads();
  newestCovered = undefined;
  update(picture, { display: null, cropFrame: null, isCropFrameComing: false, placeholder: 'Loading...' });
}

async function decode(jpeg: Blob): Promise<HTMLImageElement> {
  const image = element('img', {
    src: URL.createObjectURL(jpeg),
    alt: screen.file?.name ?? '',
    draggable: false,
  });
  try {
    await image.decode();
    return image;
  } finally {
    URL.revokeObjectURL(image.src);
  }
}

function show(number: number, change: Partial<PictureState>): void {
  if (number < oldestWanted) return;
  oldestWanted = number;
  update(picture, { cropFrame: null, isCropFrameComing: false, ...change });
}

export async function loadPreviewHttp(mode: 'display' | 'crop-edit'): Promise<void> {
  if (!screen.file) return;
  const isCropFrame = mode === 'crop-edit';
  cancelLoads();
  if (isCropFrame) cancelReloads();
  update(picture, { isCropFrameComing: isCropFrame });
  const [number, signal] = [newestNumber, previewRequest.begin()];
  try {
    const question = { fileId: screen.file.id, query: { mode: isCropFrame ? mode : '' }, signal };
    const response = await get(REMOTE_PREVIEW_PATH, { ...question, failure: 'Preview failed' });
    const { orientation, ...turns } = readHeaders(response.headers);
    const loaded = { image: await decode(await response.blob()), orientation };
    show(
      number,
      isCropFrame
        ? { cropFrame: { ...loaded, ...turns, localTurns: 0, unheardTurns: 0 } }
        : { display: loaded },
    );
  } catch (error) {
    if (signal.aborted) return;
    if (shownPicture()) showFailure(error);
    else update(picture, { placeholder: messageOf(error) || 'Preview failed' });
  }
}

/** For a new connection: what was asked for without one has failed. */
export function loadMissingPicture(): void {
  if (picture.isCropFrameComing) void loadPreviewHttp('crop-edit');
  else if (!isLibraryMode() && !shownPicture()) void loadPreviewHttp('display');
}

function readHeaders(headers: Headers) {
  const numberOf = (name: string) => Number(headers.get(name)) || 0;
  const isUpright = headers.get(PREVIEW_HEADERS.pixelsUpright) !== '0';
  return {
    orientation: isUpright ? 1 : numberOf(PREVIEW_HEADERS.sourceOrientation),
    renderedTurns: numberOf(PREVIEW_HEADERS.renderedBaseRotation90),
    sourceTurns: numberOf(PREVIEW_HEADERS.sourceRotation90),
  };
}

export async function showPushedPicture(jpeg: Blob, orientation: number): Promise<void> {
  previewRequest.abort();
  cancelReloads();
  newestCovered = undefined;
  const number = ++newestNumber;
  show(number, { display: { image: await decode(jpeg), orientation, isPushed: true } });
}

/** Keeps a pushed picture beneath the crop frame, ready for when the Crop tab is left. */
export async function keepPushedPicture(jpeg: Blob, orientation: number): Promise<void> {
  newestCovered = jpeg;
  const image = await decode(jpeg);
  if (jpeg === newestCovered) update(picture, { display: { image, orientation, isPushed: true } });
}

/**
 * Asks for the picture several times, since the desktop takes a while to render a saved edit. A pushed picture ends
 * that.
 */
export function reloadPreviewSoon(): void {
  cancelReloads();
  reloads = [260, 760, 1280].map((ms) => setTimeout(loadPreviewHttp, ms, 'display'));
}

/** Without a picture beneath it, the crop frame stays until one has come. */
export function dropCropFrame(): void {
  if (!picture.display) {
    void loadPreviewHttp('display');
    return;
  }
  cancelLoads();
  update(picture, { cropFrame: null, isCropFrameComing: false });
}
