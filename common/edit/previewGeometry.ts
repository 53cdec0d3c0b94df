import { type CropRect, DEFAULT_CROP, type FocusKey, isCropOverlayActive } from './crop.ts';
import type { LensCorrectionProfile } from './lens/profile.ts';

interface PreviewState {
  cropRect: CropRect;
  lensProfile: LensCorrectionProfile | null;
  /** The camera has corrected its own preview already. */
  isEmbeddedPreview: boolean;
  cropEnabled: boolean;
  focus: FocusKey;
  /** The user is looking at the picture without its edit. */
  isFullReset: boolean;
}

/** The crop and the lens correction that the editor draws with. The whole frame includes the empty border of a correction. */
export function resolveEffectivePreviewGeometry(state: PreviewState) {
  const showsWholeFrame = state.isFullReset || isCropOverlayActive(state.cropEnabled, state.focus);
  return {
    cropRect: showsWholeFrame ? DEFAULT_CROP : state.cropRect,
    lensfunProfile: state.isEmbeddedPreview ? null : state.lensProfile,
    showsLensBorder: showsWholeFrame,
  };
}
