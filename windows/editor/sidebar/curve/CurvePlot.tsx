/*
 * Plots one channel's tone curve and turns pointer gestures into new curves. A double-click on the
 * plot adds a point, a drag on a handle moves one and a right-click removes one. Adding and
 * dragging go through `changeAt`, which converts the pointer's position into curve units before a
 * helper works out the new curve. The plot keeps no curve of its own: the result goes out through
 * `onChange` and is drawn once it comes back as a prop.
 */
import { type MouseEvent, type PointerEvent, useMemo, useRef } from 'react';
import {
  type CurvePoint,
  curvePoints,
  type ToneCurveChannel,
  type ToneCurvePoints,
} from '../../../../common/edit/toneCurve.ts';
import { TONE_CURVE_CHANNEL_UI } from '../../../../common/edit/toneCurvePresets.ts';
import { isPrimaryPress } from '../../../ui/index.ts';
import type { EditHistogram } from '../../session/editorStore.ts';
import { CHANNEL_COLORS } from './channelColors.ts';
import { addCurvePoint, moveCurvePoint, removeCurvePoint } from './curveChanges.ts';
import { curvePath, GRID_PATH, histogramPath } from './plotPaths.ts';
import styles from './ToneCurveEditor.module.css';

interface CurvePlotProps {
  channel: ToneCurveChannel;
  curve: ToneCurvePoints;
  enabled: boolean;
  /**
   * With null, the curve is drawn without a histogram behind it.
   */
  hist: EditHistogram | null;
  onChange: (curve: ToneCurvePoints, enabled: boolean) => void;
}

/** One channel's curve over its histogram, with a handle on each inner point. */
export function CurvePlot({ channel, curve, enabled, hist, onChange }: CurvePlotProps) {
  const plot = useRef<SVGSVGElement>(null);
  const area = useMemo(() => hist && histogramPath(hist, channel), [hist, channel]);
  const { stroke } = TONE_CURVE_CHANNEL_UI[channel];
  const { disabledStroke, histFill } = CHANNEL_COLORS[channel];

  const changeAt = (event: MouseEvent, change: (at: CurvePoint) => ToneCurvePoints | null) => {
    const box = plot.current?.getBoundingClientRect();
    // Without a mounted plot, or with one that has no height, the position can't be worked out,
    // and the division below would give no usable number.
    if (!box?.height) return;
    // Scales screen pixels to 0..255 and flips y, which grows downwards on screen. In a plot 510
    // pixels square, a pointer 102 from the left and 51 from the top gives x 51 and y 229.5. A
    // captured drag can leave the plot and give values out of range; the helpers clamp them.
    const changed = change({
      x: ((event.clientX - box.left) / box.width) * 255,
      y: (1 - (event.clientY - box.top) / box.height) * 255,
    });
    // Null means that there was no room for the point. Adding or dragging switches the curves on,
    // whereas removing a point passes `enabled` on unchanged.
    if (changed) onChange(changed, true);
  };

  // The two end points get no handle. As `slice(1, -1)` drops the first point, a handle's `inner`
  // is one less than its point's index in the curve, hence the `inner + 1` for moving and
  // removing.
  return (
    <svg
      ref={plot}
      className={styles.plot}
      viewBox="0 0 255 255"
      role="img"
      aria-label="Tone curve. Double-click to add a point. Right-click a point to remove it."
      onDoubleClick={(event) => changeAt(event, (at) => addCurvePoint(curve, at))}
    >
      <rect className={styles.ground} width={255} height={255} rx={4} />
      <path className={styles.grid} d={GRID_PATH} />
      {area && <path d={area} fill={histFill} />}
      <path className={styles.diagonal} d="M0 255L255 0" />
      <path className={styles.curve} d={curvePath(curve)} stroke={enabled ? stroke : disabledStroke} />
      {curvePoints(curve)
        .slice(1, -1)
        .map((point, inner) => (
          <Handle
            // biome-ignore lint/suspicious/noArrayIndexKey: a dragged point keeps its place in the list and nothing else.
            key={inner}
            point={point}
            color={enabled ? stroke : '#8e8e96'}
            onDrag={(event) => changeAt(event, (to) => moveCurvePoint(curve, inner + 1, to))}
            onRemove={() => onChange(removeCurvePoint(curve, inner + 1), enabled)}
          />
        ))}
    </svg>
  );
}

interface HandleProps {
  point: CurvePoint;
  color: string;
  onDrag: (event: PointerEvent) => void;
  onRemove: () => void;
}

function Handle({ point, color, onDrag, onRemove }: HandleProps) {
  const grab = (event: PointerEvent) => {
    // Other presses are left alone, so that a right-click goes on to `remove` without starting a
    // drag.
    if (!isPrimaryPress(event)) return;
    event.preventDefault();
    // Capture keeps the moves coming to this handle when the pointer runs ahead of it, and it
    // doubles as the sign that a drag is on: moves without it are ignored. The browser releases it
    // when the pointer goes up, so no handler is needed to end the drag.
    event.currentTarget.setPointerCapture(event.pointerId);
    onDrag(event);
  };
  const remove = (event: MouseEvent) => {
    // Keeps the browser's own context menu from opening over the plot.
    event.preventDefault();
    event.stopPropagation();
    onRemove();
  };
  // A double-click on a handle stops here; otherwise it would reach the plot, which would try to
  // add a point at the same place.
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: presets and a controller's knobs shape the curve without a pointer.
    <g
      className={styles.handle}
      transform={`translate(${point.x} ${255 - point.y})`}
      onPointerDown={grab}
      onPointerMove={(event) => event.currentTarget.hasPointerCapture(event.pointerId) && onDrag(event)}
      onDoubleClick={(event) => event.stopPropagation()}
      onContextMenu={remove}
    >
      <circle className={styles.reach} r={10} fill={color} />
      <circle r={5.5} fill={color} />
    </g>
  );
}
