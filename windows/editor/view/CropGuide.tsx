/*
 * Draws the crop frame in the fitted size of the picture and turns drags on it into edits. The
 * frame comes from the store as fractions and is scaled to layout pixels. A press on the inside or
 * on a handle starts a drag, whose movement `dragCrop` turns into a new frame. That is committed
 * to the store, from where it comes back to be drawn.
 */
import type { MouseEvent } from 'react';
import type { Size } from '../../../common/base/size.ts';
import { CROP_HANDLES, frameRatioOf, getRotatedCropNaturalSize } from '../../../common/edit/crop.ts';
import { isPrimaryPress } from '../../ui/index.ts';
import { commit } from '../session/commit.ts';
import { useEditor } from '../session/editorStore.ts';
import { cropAspectOf } from '../session/editRules.ts';
import { baseRotation90Of, displaySizeOf } from '../session/selectors.ts';
import { type CropGrip, dragCrop } from './cropDrag.ts';
import { followDrag } from './followDrag.ts';
import styles from './PreviewArea.module.css';

const HANDLE_RADIUS = 6;
const HANDLE_REACH = 12;

/** The crop frame with its handles, over the whole picture, whose fitted size is `size`. */
export function CropGuide({ size }: { size: Size }) {
  const rect = useEditor(({ edit }) => edit.cropRect);
  const { width, height } = size;
  const [x, y, w, h] = [rect.x * width, rect.y * height, rect.w * width, rect.h * height];
  const thirds = [1 / 3, 2 / 3].map((at) => `M${x + w * at} ${y}v${h}M${x} ${y + h * at}h${w}`);
  // Both rectangles of the outer path run the same way round, so it takes an even-odd fill to
  // leave the crop itself uncovered.
  return (
    <svg className={styles.cropGuide} aria-hidden>
      <path className={styles.outside} d={`M0 0h${width}v${height}H0zM${x} ${y}h${w}v${h}H${x}z`} />
      <rect
        className={styles.inside}
        data-crop-move
        {...{ x, y, width: w, height: h }}
        {...gripFor('move', size)}
      />
      <path className={styles.thirds} d={thirds.join('')} />
      {CROP_HANDLES.map((handle) => (
        <g
          key={handle.name}
          className={styles.handle}
          data-handle={handle.name}
          transform={`translate(${x + w * handle.x} ${y + h * handle.y})`}
          {...gripFor(handle.name, size)}
        >
          <circle r={HANDLE_REACH} />
          <circle r={HANDLE_RADIUS} />
        </g>
      ))}
    </svg>
  );
}

function gripFor(grip: CropGrip, { width, height }: Size) {
  const onMouseDown = (press: MouseEvent) => {
    if (!isPrimaryPress(press)) return;
    press.stopPropagation();
    // Read once, at the press. Each movement counts from the press and is applied to the frame of
    // that moment; applied to the latest frame, the movements would add up.
    const state = useEditor.getState();
    const size = displaySizeOf(state);
    const turned = getRotatedCropNaturalSize(size, baseRotation90Of(state));
    const ratio = frameRatioOf(cropAspectOf(state.edit, size), turned);
    followDrag(press, ({ x, y }) => {
      // Layout pixels become fractions of the picture: 120 pixels on a width of 1200 are 0.1.
      // `width` and `height` are the fitted ones, not those of `size` above, which serves only for
      // the ratio.
      const { cropRect, cropSize } = dragCrop(
        state.edit.cropRect,
        grip,
        { x: x / width, y: y / height },
        ratio,
      );
      // Builds on the edit as it is now, so other changes made during the drag survive. Moving the
      // frame gives no crop size, and the slider then keeps its value.
      commit((edit) => ({
        ...edit,
        cropRect,
        params: { ...edit.params, cropSize: cropSize ?? edit.params.cropSize },
      }));
    });
  };
  return { onMouseDown };
}
