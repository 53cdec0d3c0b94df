/** Narrows the grid to the files in which the AI helper has seen chosen things. */
export { AIFilterButton } from './AIFilterButton.tsx';
export { VisionAnalysisBlock } from './VisionAnalysisBlock.tsx';
