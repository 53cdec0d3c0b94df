import { debounce } from 'es-toolkit';
import { useState } from 'react';
import type { Point } from '../../common/edit/matrix.ts';

const DOUBLE_CLICK_MS = 420;
/** A hand that clicks may move this far, in pixels. */
const CLICK_SLACK = 3;

/** Whether the mouse has moved so far since it was pressed that letting go is no click. */
export const isDrag = ({ x, y }: Point) => Math.max(Math.abs(x), Math.abs(y)) > CLICK_SLACK;

/** Control with the first button is the right click of a Mac. */
export const isPrimaryPress = ({ button, ctrlKey }: Pick<MouseEvent, 'button' | 'ctrlKey'>) =>
  button === 0 && !ctrlKey;

/** Acts on a click once it can't be the first of a double click any more. `cancel` forgets the click. */
export function useSingleClick() {
  const [afterSingleClick] = useState(() => debounce((act: () => void) => act(), DOUBLE_CLICK_MS));
  return afterSingleClick;
}
