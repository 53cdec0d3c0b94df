import type { Display } from 'electron';
import type { Rectangle } from '../../../common/base/rectangle.ts';
import type { WindowPlacement } from '../../../common/shell/workspace.ts';
import { isVisible } from '../windowPlacement.ts';

type Screen = Pick<Display, 'id' | 'workArea'>;

/**
 * Where a saved window stands on today's displays: as saved while its centre lies on one of them. Otherwise it comes
 * to the middle of its own display, or of the primary one when its own is gone, and no larger than that.
 */
export function clampToVisibleDisplay(
  { displayId, x, y, w, h }: WindowPlacement,
  displays: readonly Screen[],
  primary: Screen,
): Rectangle {
  const workAreas = displays.map((display) => display.workArea);
  if (isVisible({ x, y, width: w, height: h }, workAreas)) return { x, y, w, h };

  const { workArea } = displays.find(({ id }) => id === displayId) ?? primary;
  const width = Math.min(w, workArea.width);
  const height = Math.min(h, workArea.height);
  return {
    x: workArea.x + Math.floor((workArea.width - width) / 2),
    y: workArea.y + Math.floor((workArea.height - height) / 2),
    w: width,
    h: height,
  };
}
