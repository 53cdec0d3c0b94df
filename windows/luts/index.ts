/**
 * Choosing LUTs, and showing the pictures of clips through them. Pictures are graded in a worker, one at a time and not
 * while the grid scrolls fast, because scrolling must stay smooth.
 */

export { holdGradingWhileScrolling } from './gradedImages.ts';
export { LutToolbarButton } from './LutToolbarButton.tsx';
export { loadAndCacheLut, lutCache } from './lutCache.ts';
export { useGradedFrames, useGradedImage, useLutOf } from './useGraded.ts';
export { useLutPanel } from './useLutPanel.ts';
