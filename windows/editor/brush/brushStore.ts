/** What the brush holds beside the edit. None of it is stored. */
import { create } from 'zustand';
import type { Size } from '../../../common/base/size.ts';
import type { BrushRepairRegion, BrushRepairState } from '../../../common/edit/brushRepairState.ts';
import { type CropRect, DEFAULT_CROP, inWholePicture } from '../../../common/edit/crop.ts';
import type { Point } from '../../../common/edit/matrix.ts';
import { type BrushSegment, EMPTY_MASK, type PlacedMask, type RegionMask } from '../../brush/index.ts';
import { commit } from '../session/commit.ts';
import { type EditorState, useEditor } from '../session/editorStore.ts';
import { engineOf, isDevelopedAsHlg, isDeveloping, isLoaded } from '../session/selectors.ts';

/** Points are in pixels of the source. `size` is that of the source when the gesture began. */
interface GestureBase {
  readonly regionId: string;
  readonly size: Size;
  readonly last: Point;
}

export interface Stroke extends GestureBase {
  readonly kind: 'stroke';
  /** The region's paint with this stroke so far. */
  readonly mask: RegionMask;
  /** What the region clones from, in fractions of the source, even if it was first painted on a part of that. */
  readonly referenceRect: CropRect | null;
  readonly segments: readonly BrushSegment[];
}

export interface ReferenceDrag extends GestureBase {
  readonly kind: 'reference';
  readonly start: Point;
}

interface BrushState {
  /**
   * The regions' masks by their PNG, as they lie in the picture that is shown. A mask that is still loading is missing.
   */
  masks: ReadonlyMap<string, PlacedMask | 'unreadable'>;
  gesture: Stroke | ReferenceDrag | null;
  /** Where the pointer is, in source pixels. */
  hover: Point | null;
  /** Shows the ring even without a pointer, after the size has changed. */
  isSizeFlashing: boolean;
}

const NO_PAINT: PlacedMask = { mask: EMPTY_MASK, part: DEFAULT_CROP };

export const IDLE_BRUSH: BrushState = { masks: new Map(), gesture: null, hover: null, isSizeFlashing: false };

export const useBrush = create<BrushState>(() => IDLE_BRUSH);

/** The mask of a region; undefined while it is loading, and when it can't be read. */
export function maskOf({ maskPng }: BrushRepairRegion): PlacedMask | undefined {
  const placed = maskPng === '' ? NO_PAINT : useBrush.getState().masks.get(maskPng);
  return placed === 'unreadable' ? undefined : placed;
}

/** The part of the shown picture on which a region was painted. Its reference is stored in fractions of that. */
export const paintedPartOf = (region: BrushRepairRegion) => maskOf(region)?.part ?? DEFAULT_CROP;

/** What a region clones from, in fractions of the shown picture. */
export const referenceOf = (region: BrushRepairRegion) =>
  region.referenceRect && inWholePicture(paintedPartOf(region), region.referenceRect);

export const currentBrushRepair = () => useEditor.getState().edit.brushRepair;

export function commitBrushRepair(brushRepair: BrushRepairState): void {
  if (brushRepair !== currentBrushRepair()) commit({ brushRepair });
}

/** Repairs are 8-bit sRGB, which an HLG picture can't take. */
export const canUseBrush = (state: EditorState) => isLoaded(state) && !isDevelopedAsHlg(state);

/** The brush takes no input while a decode is awaited, except under the Nikon SDK, which takes seconds. */
export const isBrushTakingInput = (state: EditorState) =>
  state.brushArmed && state.picture !== null && (!isDeveloping(state) || engineOf(state) === 'nikon-sdk');
