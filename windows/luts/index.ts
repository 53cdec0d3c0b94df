/** Choosing LUTs, and showing the pictures of clips through them. */

export { holdGradingWhileScrolling } from './gradedImages.ts';
export { LutToolbarButton } from './LutToolbarButton.tsx';
export { loadAndCacheLut, lutCache } from './lutCache.ts';
export { useGradedFrames, useGradedImage, useLutOf } from './useGraded.ts';
export { useLutPanel } from './useLutPanel.ts';
