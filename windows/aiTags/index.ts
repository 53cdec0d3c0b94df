/**
 * Narrows the grid to the files in which the AI helper has seen chosen things. It needs macOS 26 and that helper;
 * elsewhere the button is shown, but disabled. A search clears the filters of the grid.
 */
export { AIFilterButton } from './AIFilterButton.tsx';
export { VisionAnalysisBlock } from './VisionAnalysisBlock.tsx';
