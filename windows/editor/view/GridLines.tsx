/*
 * Draws the chosen composition grid as SVG lines over the picture. A table made once at loading
 * holds the lines of each mode in percent of the frame, so they fit any size and shape without
 * being calculated again. The component only looks up the mode and sets the stroke widths.
 */
import { range } from 'es-toolkit';
import type { GridMode } from '../../../common/edit/crop.ts';
import styles from './PreviewArea.module.css';

const REGULAR = 0.55;
const MAJOR = 0.38;
const WEAK = 0.28;

/** In percent of the frame. */
interface Line {
  from: [x: number, y: number];
  to: [x: number, y: number];
  opacity: number;
  width?: number;
}

/** An upright and a level line at the same place. */
const crossAt = (at: number, opacity = REGULAR, width = 1): Line[] => [
  { from: [at, 0], to: [at, 100], opacity, width },
  { from: [0, at], to: [100, at], opacity, width },
];

/**
 * `fine` cuts the frame into twelfths. The middle, index 6, is the strongest and a little wider; 3
 * and 9, at 25 and 75 percent, are weaker, and the rest are the weakest.
 */
const LINES: Record<Exclude<GridMode, 'none'>, Line[]> = {
  thirds: [...crossAt(100 / 3), ...crossAt(200 / 3)],
  fine: range(1, 12).flatMap((index) =>
    index === 6 ? crossAt(50, REGULAR, 1.2) : crossAt((index * 100) / 12, index % 3 === 0 ? MAJOR : WEAK),
  ),
  golden: [...crossAt(38.2), ...crossAt(61.8)],
  diagonal: [
    { from: [0, 0], to: [100, 100], opacity: REGULAR },
    { from: [100, 0], to: [0, 100], opacity: REGULAR },
  ],
  cross: crossAt(50),
};

/** Lines for composing and levelling. They keep their width at every zoom. */
export function GridLines({ mode, zoom }: { mode: GridMode; zoom: number }) {
  if (mode === 'none') return null;
  // The frame around the grid is scaled by the zoom, so widths are divided by it: at zoom 4, a
  // stroke of 0.25 appears as 1.
  return (
    <svg className={styles.grid} data-grid={mode} aria-hidden>
      <rect width="100%" height="100%" strokeOpacity={0.35} strokeWidth={1 / zoom} />
      {LINES[mode].map(({ from, to, opacity, width = 1 }) => (
        <line
          key={`${from} ${to}`}
          x1={`${from[0]}%`}
          y1={`${from[1]}%`}
          x2={`${to[0]}%`}
          y2={`${to[1]}%`}
          strokeOpacity={opacity}
          strokeWidth={width / zoom}
        />
      ))}
    </svg>
  );
}
