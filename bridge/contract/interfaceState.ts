import type { UiState } from '../../common/settings/uiState.ts';
import { event, request } from './kinds.ts';

/** Filters and the paths of an AI search are texts that only the windows read. */
export const interfaceState = {
  loadUiState: request<[], UiState>('load-ui-state'),
  saveUiState: request<[patch: Partial<UiState>], void>('save-ui-state'),
  saveFilters: request<[filters: string], void>('save-filters'),
  loadFilters: request<[], string | null>('load-filters'),
  saveAiClipPaths: request<[paths: string], void>('save-ai-clip-paths'),
  loadAiClipPaths: request<[], string | null>('load-ai-clip-paths'),

  onUiStatePatch: event<Partial<UiState>>('ui-state:patch'),
  onFiltersUpdated: event<string>('filters:updated'),
};
