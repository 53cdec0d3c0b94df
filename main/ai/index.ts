/** What the local AI helper sees in the pictures of the library, and finding files by it. */
export { aiBridge, isAIHelperMissing } from './aiBridge.ts';
export { analyzeAfterScan } from './analysisQueue.ts';
export { startAIHelperIfAvailable, stopAIHelper } from './lifeCycle.ts';
export { registerAIIPC } from './operations.ts';
