/*
 * Declares the calls and notices of the AI helper, each tied to the name of its channel. A request
 * states the tuple of its arguments and then its answer. The two requests that start an analysis
 * of many files answer only with how many were queued; progress and completion come separately,
 * through an event with a payload and a signal without one.
 */
import type { MediaType } from '../../common/library/mediaFile.ts';
import type {
  ClipAnalysis,
  SavedFilter,
  SavedSelection,
  VisionTags,
} from '../../common/services/aiAnalysis.ts';
import { event, request, signal } from './kinds.ts';

/** What the user is looking at while they ask. */
export interface AiFilterContext {
  /**
   * Absent and null are both allowed, so test for either before using it as a path.
   */
  activeFolder?: string | null;
  mediaMode: MediaType | 'all';
}

/**
 * `type` tells the forms apart. `aiChatSend` also allows any other `{ type: string }`, so there a
 * test for 'response' does not prove to the compiler that `text` exists.
 */
export type AiChatReply =
  | { type: 'response'; text: string; clipCount?: number; clipPaths?: string[] }
  | { type: 'error'; text: string }
  | { type: 'cancelled' };

/**
 * Code that looks up the file must first check `filePath`, since not every notice is about one.
 */
interface AnalysisProgress {
  /** Empty before a search that needs analysis first. */
  filePath: string;
  remaining: number;
  status?: string;
}

/**
 * Has no form for failure, so there is no `success: false` to test for.
 */
type Done = { success: true };

export const aiHelper = {
  aiCheckAvailability: request<[], { available: boolean; isHelperMissing?: boolean }>(
    'ai-check-availability',
  ),
  aiStart: request<[], { available: boolean; reason?: string }>('ai-start'),

  aiAnalyzeBatch: request<[filePaths: string[]], { queued: number }>('ai-analyze-batch'),
  aiAnalyzeUnanalyzed: request<[], { queued: number }>('ai-analyze-unanalyzed'),
  aiGetAnalysis: request<[filePath: string], ClipAnalysis | null>('ai-get-analysis'),
  aiGetAllAnalysis: request<[], ClipAnalysis[]>('ai-get-all-analysis'),
  aiResetAnalysis: request<[], Done>('ai-reset-analysis'),

  /** Some replies of the helper are passed on as they come. */
  aiChatSend: request<[message: string, filterContext: AiFilterContext], AiChatReply | { type: string }>(
    'ai-chat-send',
  ),
  aiCancelSearch: request<[], Done>('ai-cancel-search'),
  aiChatReset: request<[], void>('ai-chat-reset'),

  aiGetVisionTags: request<[mediaMode?: MediaType | 'all', folderScope?: string | null], VisionTags>(
    'ai-get-vision-tags',
  ),
  /** Answers paths. */
  aiFilterByTags: request<
    [tags: string[], mode: 'and' | 'or', mediaType?: MediaType | 'all', folderScope?: string | null],
    string[]
  >('ai-filter-by-tags'),
  /** Answers the Japanese text of every tag. */
  aiTranslateTags: request<[], Record<string, string>>('ai-translate-tags'),

  aiGetSavedFilters: request<[], SavedFilter[]>('ai-get-saved-filters'),
  aiSaveFilter: request<[filter: SavedFilter], Done>('ai-save-filter'),
  aiDeleteFilter: request<[id: string], Done>('ai-delete-filter'),
  aiGetSavedSelections: request<[], SavedSelection[]>('ai-get-saved-selections'),
  aiSaveSelection: request<[selection: SavedSelection], Done>('ai-save-selection'),
  aiDeleteSelection: request<[id: string], Done>('ai-delete-selection'),

  onAIAnalysisProgress: event<AnalysisProgress>('ai-analysis-progress'),
  onAIAnalysisComplete: signal('ai-analysis-complete'),
};
