import type { Point } from '../../common/edit/matrix.ts';
import type { RemoteFileId } from '../../common/remote/library.ts';
import { update } from '../page/state.ts';
import { distanceBetween, pointOf } from '../page/taps.ts';
import { fileIdOfCard } from './card.ts';
import { library } from './libraryState.ts';

const DRAG_FROM_PIXELS = 8;

export const toggleSelectionMode = () =>
  update(library, { isSelecting: !library.isSelecting, selectedIds: new Set<RemoteFileId>() });

export function setSelected(fileId: RemoteFileId, isSelected: boolean): void {
  if (library.selectedIds.has(fileId) === isSelected) return;
  const selectedIds = new Set(library.selectedIds);
  if (isSelected) selectedIds.add(fileId);
  else selectedIds.delete(fileId);
  update(library, { selectedIds });
}

/** A drag gives every card that it crosses the state that its first card did not have. */
export function listenForDragSelect(grid: HTMLElement): void {
  let drag: { pointerId: number; start: Point; firstId: RemoteFileId; selects: boolean } | undefined;
  let hasDragged = false;

  function follow(event: PointerEvent): void {
    if (event.pointerId !== drag?.pointerId) return;
    hasDragged ||= distanceBetween(drag.start, pointOf(event)) >= DRAG_FROM_PIXELS;
    if (!hasDragged) return;
    grid.setPointerCapture(event.pointerId);
    const crossedId = fileIdOfCard(document.elementFromPoint(event.clientX, event.clientY));
    setSelected(drag.firstId, drag.selects);
    if (crossedId) setSelected(crossedId, drag.selects);
  }

  function end({ pointerId }: PointerEvent): void {
    if (pointerId === drag?.pointerId) drag = undefined;
  }

  grid.onpointerdown = (event) => {
    hasDragged = false;
    const firstId = fileIdOfCard(event.target);
    if (!library.isSelecting || !firstId || event.button !== 0) return;
    const selects = !library.selectedIds.has(firstId);
    drag = { pointerId: event.pointerId, start: pointOf(event), firstId, selects };
  };
  grid.onpointermove = follow;
  grid.onpointerup = (event) => {
    follow(event);
    end(event);
  };
  grid.onpointercancel = end;
  // The click that ends a drag is not a tap on a card. A click from the keyboard has a `detail` of 0, and counts.
  grid.addEventListener('click', (event) => hasDragged && event.detail > 0 && event.stopPropagation(), true);
}
