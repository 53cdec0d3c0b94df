/*
 * Builds the picture area as a stack: a frame that is placed and scaled with the view, and
 * messages that stay where they are. All that belongs to the picture sits inside the frame and
 * works in its fitted size, so panning and zooming change one transform and not each layer.
 * Gestures listen on the whole area but get the frame by a shared ref. The wheel has a listener of
 * its own, for the focused slider.
 */
import { type ReactNode, type RefObject, useEffect, useRef } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { nameOf } from '../../../common/base/paths.ts';
import { isCropOverlayActive } from '../../../common/edit/crop.ts';
import { BrushLayers } from '../brush/BrushLayers.tsx';
import { nudgeByWheel } from '../commands/sliders.ts';
import { showsOverflow } from '../frame/badges.ts';
import { openMenu } from '../frame/EditorMenu.tsx';
import { type EditorState, useEditor } from '../session/editorStore.ts';
import { filePathOf, isDeveloping, isLoaded, isNikonHlgSdkEditMode, isReady } from '../session/selectors.ts';
import { placePicture } from '../surface/canvasPlan.ts';
import { viewOf } from '../surface/drawCanvas.ts';
import { LiveCanvas } from '../surface/LiveCanvas.tsx';
import { fitSizeOf } from '../surface/shown.ts';
import { CropGuide } from './CropGuide.tsx';
import { GridLines } from './GridLines.tsx';
import { Drum, Hud } from './Hud.tsx';
import { Loading, OriginalLabel, SwitchingOverlay } from './PictureStatus.tsx';
import styles from './PreviewArea.module.css';
import { usePictureGestures } from './usePictureGestures.ts';
import { followFocus, followRoom } from './viewport.ts';
import { canPan } from './zoom.ts';

/** The picture, and all that lies over it. */
export function PreviewArea() {
  const frame = useRef<HTMLDivElement>(null);
  const { isPanning, listeners } = usePictureGestures(frame);
  const isZoomedIn = useEditor(({ zoom }) => canPan(zoom));
  // Marked as busy until the picture is loaded, ready and no longer being developed; any one of
  // these alone would be too early.
  const isSettled = useEditor((state) => isLoaded(state) && isReady(state) && !isDeveloping(state));
  useEffect(followFocus, []);
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the zoom slider and the sidebar do the same by key.
    <div
      ref={listenForWheel}
      className={styles.area}
      data-preview-area={nameOf(useEditor(filePathOf))}
      data-pointer={isPanning ? 'panning' : isZoomedIn && 'pan'}
      aria-busy={!isSettled}
      onContextMenu={(event) => openMenu('preview', event)}
      {...listeners}
    >
      <div ref={followRoom} className={styles.room}>
        <Frame element={frame}>
          <Layers />
        </Frame>
        <Loading />
        <Placeholder />
      </div>
      <OriginalLabel />
      <Drum />
      <Hud />
      <SwitchingOverlay />
    </div>
  );
}

/** React's own wheel listeners can't keep the page from scrolling. */
function listenForWheel(area: HTMLDivElement): () => void {
  const onWheel = (wheel: WheelEvent) => {
    // Read at each turn of the wheel, because the listener is attached once and would otherwise
    // keep the focus of that moment. Without a focused slider the event is left untouched, for
    // other listeners or for scrolling.
    const { focusedSlider } = useEditor.getState();
    if (focusedSlider === null) return;
    wheel.preventDefault();
    wheel.stopPropagation();
    nudgeByWheel(focusedSlider, wheel);
  };
  // `preventDefault` has no effect in a passive listener, hence the explicit option.
  area.addEventListener('wheel', onWheel, { passive: false });
  return () => area.removeEventListener('wheel', onWheel);
}

function Frame({ element, children }: { element: RefObject<HTMLDivElement | null>; children: ReactNode }) {
  const { width, height } = useEditor(fitSizeOf);
  const zoom = useEditor((state) => state.zoom);
  // Compares x and y by value, so a new point at the same place doesn't render the frame again.
  const { x, y } = useEditor(useShallow((state) => placePicture(viewOf(state))));
  // CSS applies the scale first and the shift after it, so x and y are pixels on screen and are
  // not multiplied by the zoom. In the other order, a shift of 10 at zoom 3 would move the picture
  // by 30.
  const transform = `translate(${x}px, ${y}px) scale(${zoom})`;
  return (
    <div ref={element} className={styles.frame} data-edited-picture style={{ width, height, transform }}>
      {children}
    </div>
  );
}

function Layers() {
  const size = useEditor(fitSizeOf);
  const hasOverflow = useEditor((state) => showsOverflow(state.edit, isNikonHlgSdkEditMode(state)));
  const showsCropGuide = useEditor(({ cropEnabled, focusedSlider }) =>
    isCropOverlayActive(cropEnabled, focusedSlider),
  );
  // The width is 0 without a picture or without room for one. The guide divides mouse movements by
  // this size, so it must not be there then. The canvas stays mounted in either case.
  const isFitted = size.width > 0;
  return (
    <>
      {hasOverflow && <div className={styles.hatch} />}
      <LiveCanvas />
      {isFitted && (showsCropGuide ? <CropGuide size={size} /> : <Grid />)}
      {isFitted && <BrushLayers />}
    </>
  );
}

/** Straightening needs lines, whether or not the user has chosen any. */
const gridModeOf = ({ gridMode, focusedSlider }: EditorState) =>
  gridMode === 'none' && focusedSlider === 'rotation' ? 'fine' : gridMode;

/**
 * Gets the zoom because it lies inside the scaled frame and has to undo the scaling for its line
 * widths.
 */
function Grid() {
  return <GridLines mode={useEditor(gridModeOf)} zoom={useEditor(({ zoom }) => zoom)} />;
}

/** The stored picture of the edit stands in until the editor's own is there. */
function Placeholder() {
  const src = useEditor(({ placeholderSrc }) => placeholderSrc);
  return src && <img className={styles.placeholder} src={src} alt="" draggable={false} />;
}
