import type { AutoStackOverride, MediaStack } from '../../common/library/mediaStack.ts';
import { event, request } from './kinds.ts';

/** Every change answers the whole list after it. */
export const stacks = {
  saveMediaStack: request<[stack: MediaStack], MediaStack[]>('media-stacks:save'),
  deleteMediaStack: request<[stackId: string], MediaStack[]>('media-stacks:delete'),
  setMediaStackTop: request<[stackId: string, topFilePath: string], MediaStack[]>('media-stacks:set-top'),
  setMediaAutoStackTop: request<[autoStackKey: string, topFilePath: string], AutoStackOverride[]>(
    'media-auto-stacks:set-top',
  ),
  setMediaAutoStackIgnored: request<[autoStackKey: string, ignored: boolean], AutoStackOverride[]>(
    'media-auto-stacks:set-ignored',
  ),

  onMediaStacksUpdated: event<{
    mediaStacks: MediaStack[];
    mediaAutoStackOverrides: AutoStackOverride[];
  }>('media-stacks:updated'),
};
