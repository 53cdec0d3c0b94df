/*
 * Draws a column whose width follows a drag of its right edge, the arrow keys or a double click.
 * The width is kept only in this component, so a newly mounted panel starts at the default.
 */
import { clamp } from 'es-toolkit';
import { type KeyboardEvent, type PointerEvent, type ReactNode, useState } from 'react';
import { useI18n } from '../i18n/index.ts';
import styles from './ResizablePanel.module.css';

const DEFAULT_WIDTH = 208;
const MIN_WIDTH = 160;
const MAX_WIDTH = 500;
const EDGE_WIDTH = 4;
const KEY_STEP = 16;

/** The column on the left, as wide as its right edge is dragged. */
export function ResizablePanel({ children }: { children?: ReactNode }) {
  const { t } = useI18n();
  const [width, setWidth] = useState(DEFAULT_WIDTH);
  // Drags and keys both pass through here: 120 becomes 160 and 600 becomes 500.
  const resize = (wanted: number) => setWidth(clamp(wanted, MIN_WIDTH, MAX_WIDTH));

  const drag = (event: PointerEvent<HTMLElement>) => {
    // Moves also arrive when the pointer merely passes over the edge. Only a press captures it,
    // and the capture keeps the moves coming when the pointer leaves the narrow edge.
    if (!event.currentTarget.hasPointerCapture(event.pointerId)) return;
    const panel = event.currentTarget.parentElement;
    // Keeps the middle of the edge under the pointer: with the panel's left at 0, a pointer at 300
    // gives a width of 302.
    if (panel) resize(event.clientX + EDGE_WIDTH / 2 - panel.getBoundingClientRect().left);
  };
  const resizeByKey = (event: KeyboardEvent) => {
    // From 208, one press gives 192.
    if (event.key === 'ArrowLeft') resize(width - KEY_STEP);
    if (event.key === 'ArrowRight') resize(width + KEY_STEP);
  };

  return (
    <nav className={styles.panel} style={{ width }}>
      <div className={styles.content}>{children}</div>
      {/* biome-ignore lint/a11y/useSemanticElements: a rule can't be dragged. */}
      <div
        className={styles.edge}
        role="separator"
        tabIndex={0}
        aria-label={t('toolbar.folderPanel')}
        aria-orientation="vertical"
        aria-valuenow={width}
        aria-valuemin={MIN_WIDTH}
        aria-valuemax={MAX_WIDTH}
        onPointerDown={(event) => event.currentTarget.setPointerCapture(event.pointerId)}
        onPointerMove={drag}
        onDoubleClick={() => setWidth(DEFAULT_WIDTH)}
        onKeyDown={resizeByKey}
      />
    </nav>
  );
}
