/*
 * Declares how ratings, colour labels and custom tags are set, read and announced. Setting a mark
 * takes a list of files and answers no value, while the matching event names the files and what
 * changed, so a window can adjust its own copy without reading everything again.
 */
import type { CustomTagSettings } from '../../common/library/customTags.ts';
import { event, request } from './kinds.ts';

/**
 * Describes a change, not the full tags of the files. After "add" with tag b, a file that had tag
 * a has both.
 */
interface CustomTagsUpdate {
  action: 'add' | 'remove' | 'clear';
  filePaths: string[];
  /** None for "clear". */
  tagIds: string[];
}

/** Ratings, colour labels and tags belong to display paths; 0 is no rating and no label. */
export const marks = {
  setRating: request<[filePaths: string[], rating: number], void>('set-rating'),
  getAllRatings: request<[], Record<string, number>>('get-all-ratings'),
  setFileColorLabels: request<[filePaths: string[], colorId: number], void>('set-color-label'),
  getAllColorLabels: request<[], Record<string, number>>('get-all-color-labels'),

  customTagsGetSettings: request<[], CustomTagSettings>('custom-tags:get-settings'),
  customTagsSetSettings: request<[settings: CustomTagSettings], CustomTagSettings>(
    'custom-tags:set-settings',
  ),
  customTagsGetAll: request<[], Record<string, string[]>>('custom-tags:get-all'),
  customTagsAdd: request<[filePaths: string[], tagIds: string[]], void>('custom-tags:add'),
  customTagsRemove: request<[filePaths: string[], tagIds: string[]], void>('custom-tags:remove'),
  customTagsClear: request<[filePaths: string[]], void>('custom-tags:clear'),

  onRatingUpdated: event<{ filePaths: string[]; rating: number }>('rating:updated'),
  onColorLabelUpdated: event<{ filePaths: string[]; colorId: number }>('color-label:updated'),
  onCustomTagsUpdated: event<CustomTagsUpdate>('custom-tags:updated'),
  onCustomTagSettingsUpdated: event<CustomTagSettings>('custom-tags:settings-updated'),
};
