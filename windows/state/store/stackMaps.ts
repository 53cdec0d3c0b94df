import {
  type AutoStackOverride,
  type MediaStack,
  normalizeMediaStack,
} from '../../../common/library/mediaStack.ts';
import type { FileStore } from './fileStore.ts';

/** Stacks by their ids, and the stack of each of their files. */
export function normalizeMediaStacks(
  stacks: Iterable<MediaStack>,
): Pick<FileStore, 'mediaStacks' | 'mediaStackByFilePath'> {
  const mediaStacks = new Map<string, MediaStack>();
  const mediaStackByFilePath = new Map<string, string>();
  for (const given of stacks) {
    const stack = normalizeMediaStack(given);
    if (!stack) continue;
    mediaStacks.set(stack.stackId, stack);
    for (const filePath of stack.filePaths) mediaStackByFilePath.set(filePath, stack.stackId);
  }
  return { mediaStacks, mediaStackByFilePath };
}

/** The user's choices for automatic stacks, by the keys of these. */
export function autoStackMaps(
  overrides: readonly AutoStackOverride[],
): Pick<FileStore, 'mediaAutoStackTopPaths' | 'mediaAutoStackIgnoredKeys'> {
  const mediaAutoStackTopPaths = new Map<string, string>();
  const mediaAutoStackIgnoredKeys = new Set<string>();
  for (const { autoStackKey, topFilePath, ignored } of overrides) {
    if (topFilePath) mediaAutoStackTopPaths.set(autoStackKey, topFilePath);
    if (ignored) mediaAutoStackIgnoredKeys.add(autoStackKey);
  }
  return { mediaAutoStackTopPaths, mediaAutoStackIgnoredKeys };
}
