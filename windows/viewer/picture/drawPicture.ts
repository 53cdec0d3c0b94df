import type { Rectangle } from '../../../common/base/rectangle.ts';
import { thumbOrientationStyle } from '../../../common/metadata/orientation.ts';
import { displaySizeForOrientation } from '../../../common/metadata/pixelSize.ts';
import type { ShownPicture } from '../viewerStore.ts';

/** Draws the picture upright into a box of the canvas's pixels, which may reach far beyond the canvas. */
export function drawPicture(context: CanvasRenderingContext2D, picture: ShownPicture, box: Rectangle): void {
  const { w, h } = displaySizeForOrientation(box, picture.orientation);
  const level = picture.levels.findLast(({ width }) => width >= w) ?? picture.levels[0];
  // A picture that has been freed has no size.
  if (!level?.width) return;

  const turn = new DOMMatrix(thumbOrientationStyle(picture.orientation, false)?.transform);
  context.setTransform(new DOMMatrix().translate(box.x + box.w / 2, box.y + box.h / 2).multiply(turn));
  context.drawImage(level, -w / 2, -h / 2, w, h);
  context.resetTransform();
}
