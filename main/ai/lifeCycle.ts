import { isMacOSTahoeOrLater } from '../helperBridge/index.ts';
import { aiBridge } from './aiBridge.ts';
import { dropAnalysisQueue } from './analysisQueue.ts';
import { cancelSearch } from './search/search.ts';

export const startAIHelperIfAvailable = () => isMacOSTahoeOrLater() && aiBridge.start();

/** Also ends the work that would start the helper again. */
export function stopAIHelper(): void {
  dropAnalysisQueue();
  cancelSearch();
  aiBridge.stop();
}
