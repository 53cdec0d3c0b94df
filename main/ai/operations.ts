import { handle } from '../../bridge/main/index.ts';
import { isMacOSTahoeOrLater } from '../helperBridge/index.ts';
import {
  clearAllClipAnalysis,
  deleteSavedFilter,
  deleteSavedSelection,
  getAllClipAnalysis,
  getAllSavedFilters,
  getAllSavedSelections,
  getCachedEntryReadOnly,
  getClipAnalysis,
  getFilePathsByTags,
  getSetting,
  getTagTranslations,
  getUnanalyzedWithThumbs,
  getVisionTagsWithCounts,
  setSetting,
  upsertSavedFilter,
  upsertSavedSelection,
} from '../store/index.ts';
import { aiBridge, isAIHelperMissing, sendAICommand } from './aiBridge.ts';
import { queueForAnalysis } from './analysisQueue.ts';
import type { FileToAnalyze } from './analyzeFile.ts';
import { cancelSearch, searchClips } from './search/search.ts';
import { translateTags } from './translateTags.ts';

const CLIP_ANALYSIS_CACHE_VERSION_KEY = 'clipAnalysisCacheVersion';
const CLIP_ANALYSIS_CACHE_VERSION = '2';

export function registerAIIPC(): void {
  clearAnalysesOfOtherVersions();
  registerHelperOperations();
  registerAnalysisOperations();
  registerSearchOperations();
}

export function clearAnalysesOfOtherVersions(): void {
  const stored = getSetting(CLIP_ANALYSIS_CACHE_VERSION_KEY);
  if (stored === CLIP_ANALYSIS_CACHE_VERSION) return;
  console.log(`[ai] Analysis version ${stored ?? 'none'} gives way to ${CLIP_ANALYSIS_CACHE_VERSION}`);
  clearAllClipAnalysis();
  setSetting(CLIP_ANALYSIS_CACHE_VERSION_KEY, CLIP_ANALYSIS_CACHE_VERSION);
}

function registerHelperOperations(): void {
  handle('aiCheckAvailability', () =>
    isAIHelperMissing() ? { available: false, isHelperMissing: true } : { available: isMacOSTahoeOrLater() },
  );
  handle('aiStart', () =>
    isMacOSTahoeOrLater()
      ? { available: aiBridge.start() }
      : { available: false, reason: 'macOS Tahoe (26) or later required' },
  );
}

function registerAnalysisOperations(): void {
  handle('aiAnalyzeBatch', (page, filePaths) => ({
    queued: queueForAnalysis(page, () => withThumbnails(filePaths)),
  }));
  handle('aiAnalyzeUnanalyzed', (page) => ({ queued: queueForAnalysis(page, getUnanalyzedWithThumbs) }));
  handle('aiGetAnalysis', (_page, filePath) => getClipAnalysis(filePath));
  handle('aiGetAllAnalysis', getAllClipAnalysis);
  handle('aiResetAnalysis', () => done(clearAllClipAnalysis));

  handle('aiGetVisionTags', (_page, mediaMode, folder) => ({
    tags: getVisionTagsWithCounts(mediaMode || 'all', folder),
    translations: getTagTranslations(),
  }));
  handle('aiTranslateTags', translateTags);
  handle('aiFilterByTags', (_page, tags, mode, mediaMode, folder) =>
    getFilePathsByTags(tags, mode === 'or' ? 'or' : 'and', mediaMode || 'all', folder),
  );
}

function registerSearchOperations(): void {
  handle('aiChatSend', searchClips);
  handle('aiCancelSearch', () => {
    cancelSearch();
    return done(() => aiBridge.stop());
  });
  handle('aiChatReset', async () => {
    if (isMacOSTahoeOrLater()) await sendAICommand('chat-reset');
  });

  handle('aiGetSavedFilters', getAllSavedFilters);
  handle('aiSaveFilter', (_page, filter) => done(() => upsertSavedFilter(filter)));
  handle('aiDeleteFilter', (_page, id) => done(() => deleteSavedFilter(id)));
  handle('aiGetSavedSelections', getAllSavedSelections);
  handle('aiSaveSelection', (_page, selection) => done(() => upsertSavedSelection(selection)));
  handle('aiDeleteSelection', (_page, id) => done(() => deleteSavedSelection(id)));
}

function withThumbnails(filePaths: readonly string[]): FileToAnalyze[] {
  return filePaths.flatMap((filePath) => {
    const thumbPath = getCachedEntryReadOnly(filePath)?.thumbPath;
    return thumbPath ? [{ filePath, thumbPath }] : [];
  });
}

function done(work: () => void): { success: true } {
  work();
  return { success: true };
}
