// Files wait here to be analysed, one at a time. The queue is not kept: the next scan finds what is left.
import { type Page, sendTo } from '../../bridge/main/index.ts';
import { getClipAnalysis, getUnanalyzedWithThumbs } from '../store/index.ts';
import { aiBridge } from './aiBridge.ts';
import { analyzeFile, type FileToAnalyze } from './analyzeFile.ts';
import { translateTags } from './translateTags.ts';

/** How long the analysis waits after a scan: the first thumbnails are made meanwhile. */
const AFTER_SCAN_MS = 5000;

/** By path, so that many scans don't make it longer than the library. */
const analysisQueue = new Map<string, FileToAnalyze>();
let run: AbortController | null = null;

export function analyzeAfterScan(page: Page): void {
  if (!aiBridge.available) return;
  setTimeout(() => page.isDestroyed() || triggerAutoAnalysis(page), AFTER_SCAN_MS).unref();
}

function triggerAutoAnalysis(page: Page): void {
  const queued = queueForAnalysis(page, getUnanalyzedWithThumbs);
  if (queued > 0) console.log(`[ai] Queueing ${queued} files for Vision analysis`);
}

/** Answers how many were queued: none without a running helper. A run reports to the page that began it. */
export function queueForAnalysis(page: Page, findFiles: () => readonly FileToAnalyze[]): number {
  const files = aiBridge.available ? findFiles() : [];
  for (const file of files) analysisQueue.set(file.filePath, file);
  if (!run && files.length > 0)
    processAnalysisQueue(page).catch((error) => console.error('[ai] The analysis broke off:', error));
  return files.length;
}

export function dropAnalysisQueue(): void {
  analysisQueue.clear();
  run?.abort();
  run = null;
}

async function processAnalysisQueue(page: Page): Promise<void> {
  run = new AbortController();
  const { signal } = run;
  try {
    for (const [filePath, file] of analysisQueue) {
      analysisQueue.delete(filePath);
      if (getClipAnalysis(filePath)) continue;
      const isAnalyzed = await analyzeFile(file, signal);
      if (signal.aborted) return;
      if (isAnalyzed) sendTo(page, 'onAIAnalysisProgress', { filePath, remaining: analysisQueue.size });
    }
  } finally {
    if (!signal.aborted) run = null;
  }
  sendTo(page, 'onAIAnalysisComplete');
  if (aiBridge.available) await translateTags();
}
