import { type PointerEvent, type SyntheticEvent, useCallback } from 'react';
import { getSourceSize, type RenderSource } from '../../edit/index.ts';
import { isPrimaryPress } from '../../ui/index.ts';
import { useEditor } from '../session/editorStore.ts';
import styles from './BrushLayers.module.css';
import { canUseBrush, isBrushTakingInput, useBrush } from './brushStore.ts';
import { beginReferenceDrag, beginStroke, continueGesture, endGesture } from './gestures.ts';
import { showBrushLayer, showMaskLayer } from './layers.ts';
import { getBrushCoordinateOptions, getBrushNaturalPoint } from './overlayView.ts';

/** The healing brush's layers, in the frame that zooms and pans with the picture. Absent while the brush is away. */
export function BrushLayers() {
  const source = useEditor((state) => (canUseBrush(state) ? state.picture?.source : undefined));
  const hasActiveRegion = useEditor(({ edit }) => edit.brushRepair.activeRegionId !== null);
  const isTakingInput = useEditor(isBrushTakingInput);
  const isSizeFlashing = useBrush((state) => state.isSizeFlashing);
  if (!source) return null;
  return (
    <>
      {(isTakingInput || hasActiveRegion) && <MaskLayer source={source} />}
      {(isTakingInput || hasActiveRegion || isSizeFlashing) && (
        <canvas ref={mountBrushLayer} className={styles.marks} data-brush-marks />
      )}
      {isTakingInput && <PointerLayer source={source} />}
    </>
  );
}

const mountBrushLayer = (canvas: HTMLCanvasElement) => showBrushLayer(canvas);

function MaskLayer({ source }: { source: RenderSource }) {
  const mount = useCallback((host: HTMLDivElement) => showMaskLayer(host, source), [source]);
  return <div ref={mount} className={styles.mask} data-brush-mask />;
}

/** A layer that has been removed is not told when the pointer is released, so the gesture ends with it. */
function mountPointerLayer(): () => void {
  window.addEventListener('keydown', keepAltFromMenuBar);
  return () => {
    window.removeEventListener('keydown', keepAltFromMenuBar);
    leave();
  };
}

/** Alt erases. On Windows and Linux, its release would move the keyboard to the menu bar. */
function keepAltFromMenuBar(event: KeyboardEvent): void {
  if (event.key === 'Alt') event.preventDefault();
}

function leave(): void {
  endGesture();
  useBrush.setState({ hover: null });
}

const keepFromPreview = (event: SyntheticEvent) => event.stopPropagation();

function PointerLayer({ source }: { source: RenderSource }) {
  const pointOf = (event: PointerEvent) => {
    const options = getBrushCoordinateOptions(useEditor.getState());
    return options && getBrushNaturalPoint(event, event.currentTarget.getBoundingClientRect(), options);
  };

  const handleBrushPointerDown = (event: PointerEvent) => {
    keepFromPreview(event);
    const point = isPrimaryPress(event) && event.isPrimary && pointOf(event);
    if (!point) return;
    event.preventDefault();
    event.currentTarget.setPointerCapture(event.pointerId);
    endGesture();
    if (event.shiftKey) beginReferenceDrag(point, getSourceSize(source));
    else beginStroke(point, getSourceSize(source), event.altKey);
  };

  const handleBrushPointerMove = (event: PointerEvent) => {
    const point = event.isPrimary && pointOf(event);
    if (!point) return;
    useBrush.setState({ hover: point });
    // The release may have happened where the window didn't hear of it.
    if (event.buttons === 0) endGesture();
    else continueGesture(point, event.altKey);
  };

  return (
    // biome-ignore lint/a11y: painting takes a pointer.
    <div
      ref={mountPointerLayer}
      className={styles.pointer}
      data-brush-layer
      onPointerDown={handleBrushPointerDown}
      onPointerMove={handleBrushPointerMove}
      onPointerUp={endGesture}
      onPointerCancel={endGesture}
      onPointerLeave={leave}
      onMouseDown={keepFromPreview}
      onClick={keepFromPreview}
      onDoubleClick={keepFromPreview}
    />
  );
}
