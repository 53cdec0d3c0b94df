/** What a press, a drag and a release do. Points are in pixels of the source. */
import type { Rectangle } from '../../../common/base/rectangle.ts';
import type { Size } from '../../../common/base/size.ts';
import { relativeTo } from '../../../common/edit/crop.ts';
import type { Point } from '../../../common/edit/matrix.ts';
import { EMPTY_MASK, encodeMask, paintSegment } from '../../brush/index.ts';
import {
  commitBrushRepair,
  currentBrushRepair,
  maskOf,
  paintedPartOf,
  type ReferenceDrag,
  referenceOf,
  type Stroke,
  useBrush,
} from './brushStore.ts';
import { activeRegionOf, withNewDraft, withoutRegion, withRegionChanged } from './regions.ts';

/**
 * The least length of the shorter side of a dragged reference, in source pixels: 9 by 100 is
 * dropped, 10 by 10 is kept.
 */
const MIN_REF_AREA_PX = 10;

/** Paints into the active draft. A draft whose mask is not loaded would lose its paint, so a new draft is begun. */
export function beginStroke(point: Point, size: Size, isErasing: boolean): void {
  const active = activeRegionOf(currentBrushRepair());
  // Undefined without an active region, for a committed one, and for a draft whose mask is loading
  // or unreadable. An empty draft gives the empty mask instead, and is painted into.
  const mask = active?.committed === false ? maskOf(active)?.mask : undefined;
  if (!mask) commitBrushRepair(withNewDraft(currentBrushRepair()));
  // Looked up again, because the commit above may have made another region active.
  const region = activeRegionOf(currentBrushRepair());
  if (!region) return;
  const stroke: Stroke = {
    kind: 'stroke',
    regionId: region.id,
    size,
    last: point,
    mask: mask ?? EMPTY_MASK,
    referenceRect: referenceOf(region),
    segments: [],
  };
  // The first segment runs from the point to itself, so a press without a drag already paints a
  // dab.
  useBrush.setState({ gesture: extended(stroke, point, isErasing) });
}

export function beginReferenceDrag(point: Point, size: Size): void {
  const regionId = currentBrushRepair().activeRegionId;
  if (regionId !== null)
    useBrush.setState({ gesture: { kind: 'reference', regionId, size, start: point, last: point } });
}

export function continueGesture(point: Point, isErasing: boolean): void {
  const { gesture } = useBrush.getState();
  if (!gesture) return;
  useBrush.setState({
    gesture: gesture.kind === 'stroke' ? extended(gesture, point, isErasing) : { ...gesture, last: point },
  });
}

/**
 * The radius is read for each segment, so a change of size in mid-stroke holds from the next
 * segment on. Earlier segments stay the same objects, which lets the drawing reuse their mapped
 * paths.
 */
function extended(stroke: Stroke, to: Point, isErasing: boolean): Stroke {
  const segment = { from: stroke.last, to, radius: currentBrushRepair().brushRadiusPx, isErasing };
  const mask = paintSegment(stroke.mask, segment, stroke.size);
  return { ...stroke, last: to, mask, segments: [...stroke.segments, segment] };
}

export function endGesture(): void {
  const { gesture } = useBrush.getState();
  if (!gesture) return;
  // Stored before the gesture is cleared, because storeStroke reads it from the store.
  if (gesture.kind === 'stroke') storeStroke();
  else storeReference(gesture);
  useBrush.setState({ gesture: null });
}

/** Puts what has been painted so far into the edit. The stroke goes on. */
export function storeStroke(): void {
  const { gesture } = useBrush.getState();
  if (gesture?.kind !== 'stroke') return;
  const { regionId, mask, referenceRect, size } = gesture;
  // A stroke that leaves no paint, such as one that only erased, is stored without a PNG, and its
  // draft counts as empty.
  const maskPng = mask.size === 0 ? '' : encodeMask(mask, size);
  // The new mask spans the whole source, so the reference must change with it. Painted first on
  // the part from 0.5 to 1, a reference at 0 with width 0.5 becomes one at 0.5 with width 0.25.
  commitBrushRepair(withRegionChanged(currentBrushRepair(), regionId, { maskPng, referenceRect }));
}

function storeReference(drag: ReferenceDrag): void {
  const { start, last, regionId } = drag;
  if (Math.min(Math.abs(last.x - start.x), Math.abs(last.y - start.y)) < MIN_REF_AREA_PX) return;
  const region = currentBrushRepair().regions.find(({ id }) => id === regionId);
  if (!region) return;
  // The mask stays as it is here, so the reference is stored in fractions of the part on which
  // that was painted.
  const referenceRect = relativeTo(paintedPartOf(region), draggedRectOf(drag));
  commitBrushRepair(withRegionChanged(currentBrushRepair(), regionId, { referenceRect }));
}

/** In fractions of the source. */
export function draggedRectOf({ start, last, size }: ReferenceDrag): Rectangle {
  // The drag may go in any direction. From (300, 200) to (240, 100) on 600 by 400, x is 240 / 600
  // = 0.4, y is 0.25, w is 60 / 600 = 0.1 and h is 0.25.
  return {
    x: Math.min(start.x, last.x) / size.width,
    y: Math.min(start.y, last.y) / size.height,
    w: Math.abs(last.x - start.x) / size.width,
    h: Math.abs(last.y - start.y) / size.height,
  };
}

/** Drops the gesture that is under way. Answers whether it was a stroke. */
export function discardGesture(): boolean {
  const { gesture } = useBrush.getState();
  useBrush.setState({ gesture: null });
  if (gesture?.kind !== 'stroke') return false;
  const state = currentBrushRepair();
  // A region without stored paint goes with its stroke. One with paint from earlier strokes, or
  // from storeStroke in mid-stroke, keeps it.
  if (state.regions.some(({ id, maskPng }) => id === gesture.regionId && maskPng === ''))
    commitBrushRepair(withoutRegion(state, gesture.regionId));
  return true;
}
