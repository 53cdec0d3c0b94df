/*
 * Builds the area that holds the photo, with the AF box and the crop overlay laid over the picture
 * in one frame. The frame has the size of the fitted picture and carries zoom, pan and swipe in a
 * single transform, so its layers move together. The EXIF list and the HUD stand beside the frame
 * and are not scaled with it. A resize observer writes the size of the area into `view`, from
 * which the fitted scale follows.
 */
import { clamp } from 'es-toolkit';
import { inscribedScaleForRotation } from '../../common/edit/geometry.ts';
import { thumbOrientationStyle } from '../../common/metadata/orientation.ts';
import { REMOTE_EXIF_KEYS } from '../../common/remote/library.ts';
import { createCropOverlay } from '../edit/cropOverlay.ts';
import { edit } from '../edit/editState.ts';
import { createHud } from '../edit/focus.ts';
import { listenForRestingFinger } from '../edit/original.ts';
import { listenForAdjustingOnPhoto } from '../edit/photoGesture.ts';
import { bound, box, element, fill, shownWhen } from '../page/elements.ts';
import { screen } from '../page/screen.ts';
import { update, watch } from '../page/state.ts';
import { DISCONNECTED } from '../page/status.ts';
import { connection } from '../server/socket.ts';
import { fileMeta } from './fileMeta.ts';
import { listenForViewGestures } from './gestures.ts';
import { picture, shownPicture } from './picture.ts';
import { currentZoom, fitScale, frameSize, previewIsZoomed, shownAfBox, view } from './view.ts';

const EXIF_LABELS: Record<(typeof REMOTE_EXIF_KEYS)[number], string> = {
  creationTime: 'Date',
  cameraModel: 'Camera',
  lensModel: 'Lens',
  aperture: 'F',
  exposureTime: 'SS',
  iso: 'ISO',
  focalLength: 'FL',
  resolution: 'Res',
};

/**
 * Counted before the zoom, which enlarges the box with its frame: at zoom 2, the least size is 20
 * pixels on the screen.
 */
const MIN_AF_BOX_PIXELS = 10;

const hasPicture = () => shownPicture() !== null;

/**
 * Writes only the properties that `select` returns; one that is left out keeps its former value.
 */
const styled = (made: HTMLElement, select: () => Partial<CSSStyleDeclaration>) => {
  watch(select, (style) => Object.assign(made.style, style));
  return made;
};

export function createPhotoArea(): HTMLElement {
  const frame = shownWhen(hasPicture, box('frame', createPictureLayer(), createAfBox(), createCropOverlay()));
  styled(frame, frameStyle);
  const placeholder = bound(box('placeholder'), () => ({
    hidden: hasPicture(),
    // On a silent network, a picture would seem to be loading for minutes.
    textContent: connection.isOpen ? picture.placeholder : DISCONNECTED,
  }));
  const area = box('', placeholder, frame, createExifOverlay(), createHud());
  // Until the first report the area counts as 0 by 0, for which `fitScale` gives 0.
  new ResizeObserver(() => update(view, { area: { w: area.clientWidth, h: area.clientHeight } })).observe(
    area,
  );
  area.oncontextmenu = (event) => event.preventDefault();
  listenForViewGestures(area, frame);
  listenForAdjustingOnPhoto(area);
  listenForRestingFinger(area);
  return bound(area, () => ({ className: previewIsZoomed() ? 'photo-area is-zoomed' : 'photo-area' }));
}

/**
 * The scaling applies first and the shift after it, so the pan stays in pixels of the screen. In
 * the other order, a pan of 30 at zoom 2 would move the picture by 60.
 */
function frameStyle() {
  const { w, h } = frameSize();
  const { zoom, pan } = currentZoom();
  const transform = `translate(${pan.x + view.swipeOffset}px, ${pan.y}px) scale(${zoom})`;
  return { width: `${w}px`, height: `${h}px`, transform };
}

/** The crop frame is straightened and turned here, so that it follows the finger at once. */
function createPictureLayer(): HTMLElement {
  const layer = box('picture');
  const select = () => ({
    shown: shownPicture(),
    scale: fitScale(),
    turns: picture.cropFrame?.localTurns ?? 0,
    angle: picture.cropFrame ? edit.params.rotation : 0,
    autoCrop: edit.crop.autoCropEnabled,
  });
  watch(select, ({ shown, scale, turns, angle, autoCrop }) => {
    // A new angle or scale comes through here too, so the image is exchanged only when it is
    // another one.
    if (layer.firstChild !== shown?.image) fill(layer, shown?.image);
    if (!shown) return;
    const { naturalWidth, naturalHeight, style } = shown.image;
    // Straightening would leave empty corners, so the picture grows by the inverse of the
    // inscribed scale: 0.8 gives 1.25.
    const growth = 1 / inscribedScaleForRotation(angle, naturalWidth, naturalHeight, autoCrop);
    const upright = thumbOrientationStyle(shown.orientation, false)?.transform ?? '';
    // These are the sizes before any turn, though the scale was fitted to the turned picture.
    style.width = `${naturalWidth * scale}px`;
    style.height = `${naturalHeight * scale}px`;
    style.transform = `rotate(${90 * turns - angle}deg) scale(${growth}) ${upright}`;
  });
  return layer;
}

function createAfBox(): HTMLElement {
  // Gives the offset and the size along one side, kept within the frame. With a length of 300, a
  // middle of 0.01 and a share of 0.02, the size rises from 6 to 10 and the offset from -2 to 0.
  const along = (middle: number, share: number, length: number) => {
    const size = Math.max(MIN_AF_BOX_PIXELS, share * length);
    return [`${clamp(middle * length - size / 2, 0, Math.max(0, length - size))}px`, `${size}px`];
  };
  return styled(box('af-box'), () => {
    const af = shownAfBox();
    if (!af) return { display: 'none' };
    const [left, width] = along(af.nx, af.nw, frameSize().w);
    const [top, height] = along(af.ny, af.nh, frameSize().h);
    // Divided by the zoom, the line looks one pixel wide at zoom 2. Beyond that, the floor of 0.5
    // lets it grow.
    const boxShadow = `inset 0 0 0 ${Math.max(0.5, 1 / currentZoom().zoom)}px currentcolor`;
    // The empty `display` takes back the 'none' that was set while there was no box.
    return { display: '', left, top, width, height, boxShadow };
  });
}

function createExifOverlay(): HTMLElement {
  const overlay = element('dl', { className: 'exif' });
  const row = (label: string, value: string | null | undefined) =>
    value ? [element('dt', {}, label), element('dd', { className: 'ellipsis' }, value)] : [];
  watch(
    () => ({ name: screen.file?.name, exif: fileMeta.meta?.exif }),
    ({ name, exif }) =>
      fill(
        overlay,
        ...row('File', name),
        ...REMOTE_EXIF_KEYS.flatMap((key) => row(EXIF_LABELS[key], exif?.[key])),
      ),
  );
  return shownWhen(() => fileMeta.isOverlayOn && hasPicture(), overlay);
}
