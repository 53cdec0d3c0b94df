/** Which lens correction a still gets: one decision for the editor, for previews and for export. */
export type { LensDecision } from './decideLens.ts';
export { chooseLensSource, type LensChange, pickLens, switchLensCorrection } from './lensActions.ts';
export {
  type LensfunMakerGroup,
  type LensPanel,
  type LensText,
  lensfunMakerGroups,
  lensPanelOf,
} from './lensPanel.ts';
export type { LensSubject } from './lensPlan.ts';
export { createLensTracker, type LensTracker } from './lensTracker.ts';
export { loadLensProfile } from './loadLensProfile.ts';
