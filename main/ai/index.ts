/**
 * What the local AI helper sees in the pictures of the library, and finding files by it. The helper exists on macOS
 * only and can die or hang at any time, so commands go through `sendAICommand`, which starts it anew where that helps.
 */
export { aiBridge, isAIHelperMissing } from './aiBridge.ts';
export { analyzeAfterScan } from './analysisQueue.ts';
export { startAIHelperIfAvailable, stopAIHelper } from './lifeCycle.ts';
export { registerAIIPC } from './operations.ts';
