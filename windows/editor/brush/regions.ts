/** How the list of regions changes. */
import {
  type BrushRepairRegion,
  type BrushRepairState,
  generateBrushRepairRegionId,
} from '../../../common/edit/brushRepairState.ts';

/**
 * Gives undefined when no region is active, and also when the active id names no region in the
 * list.
 */
export const activeRegionOf = ({ regions, activeRegionId }: BrushRepairState) =>
  regions.find(({ id }) => id === activeRegionId);

/**
 * The draft goes to the end of the list and becomes the active region. Its empty `maskPng` is what
 * marks it as unpainted in the functions below.
 */
export function withNewDraft(state: BrushRepairState): BrushRepairState {
  const draft = { id: generateBrushRepairRegionId(), maskPng: '', referenceRect: null, committed: false };
  return { ...state, regions: [...state.regions, draft], activeRegionId: draft.id };
}

/** The draft that is being painted, else one that is still empty, else a new one. */
export function withActiveDraft(state: BrushRepairState): BrushRepairState {
  // With no active region the left side is undefined, not false, so the search goes on, as it does
  // when the active region is already committed.
  if (activeRegionOf(state)?.committed === false) return state;
  // Taking up an empty draft again keeps repeated calls from piling up unpainted regions.
  const empty = state.regions.find(({ committed, maskPng }) => !committed && maskPng === '');
  return empty ? { ...state, activeRegionId: empty.id } : withNewDraft(state);
}

export function withRegionChanged(
  state: BrushRepairState,
  id: string,
  change: Partial<BrushRepairRegion>,
): BrushRepairState {
  // An id that isn't in the list changes no region, but the caller still gets a new state and a
  // new array.
  return { ...state, regions: state.regions.map((each) => (each.id === id ? { ...each, ...change } : each)) };
}

export function withoutRegion(state: BrushRepairState, id: string): BrushRepairState {
  return {
    ...state,
    regions: state.regions.filter((region) => region.id !== id),
    activeRegionId: state.activeRegionId === id ? null : state.activeRegionId,
  };
}

/** Drafts without paint are dropped. */
export function withDraftsCommitted(state: BrushRepairState): BrushRepairState {
  // For a committed A, an empty draft B and a painted draft C, the result is A and C, both
  // committed, with nothing active.
  const regions = state.regions.flatMap((region) => {
    if (region.committed) return region;
    return region.maskPng === '' ? [] : { ...region, committed: true };
  });
  return { ...state, regions, activeRegionId: null };
}
