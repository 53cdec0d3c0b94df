// Ratings, colour labels and tags that a phone sets. Every window and every phone learns of them.

import { broadcastAll } from '../../bridge/main/index.ts';
import type { UnknownRecord } from '../../common/base/json.ts';
import { looseNumber } from '../../common/base/numbers.ts';
import { MARK_VALUES } from '../../common/remote/filters.ts';
import { syncSingleRating } from '../icloud/index.ts';
import {
  addCustomTagsToFiles,
  batchSetColorLabel,
  batchSetRating,
  clearCustomTagsFromFiles,
  inTransaction,
  normalizeTagIds,
} from '../store/index.ts';
import { resolveRemoteFilePathsFromIds } from './listing/fileIds.ts';
import { broadcastRemoteJson } from './phones.ts';

/** Null clears, as 0 does. */
const markOf = (value: unknown) => MARK_VALUES.find((mark) => mark === Math.round(looseNumber(value)));

export async function setRemoteRating(body: UnknownRecord) {
  const files = await resolveRemoteFilePathsFromIds(body.fileIds);
  if (!files.ok) return files;
  const rating = markOf(body.rating);
  if (rating === undefined) return { ok: false, error: 'Invalid rating' } as const;

  const { filePaths, fileIds } = files;
  batchSetRating(filePaths, rating);
  for (const filePath of filePaths) syncSingleRating(filePath, rating);
  broadcastAll('onRatingUpdated', { filePaths, rating });
  broadcastRemoteJson({ type: 'rating-updated', fileIds, rating });
  return { ok: true, fileIds, rating } as const;
}

export async function setRemoteColorLabel(body: UnknownRecord) {
  const files = await resolveRemoteFilePathsFromIds(body.fileIds);
  if (!files.ok) return files;
  const colorId = markOf(body.colorId);
  if (colorId === undefined) return { ok: false, error: 'Invalid color label' } as const;

  const { filePaths, fileIds } = files;
  batchSetColorLabel(filePaths, colorId);
  broadcastAll('onColorLabelUpdated', { filePaths, colorId });
  broadcastRemoteJson({ type: 'color-label-updated', fileIds, colorId });
  return { ok: true, fileIds, colorId } as const;
}

/** The list replaces the tags of the files. */
export async function setRemoteTags(body: UnknownRecord) {
  const files = await resolveRemoteFilePathsFromIds(body.fileIds);
  if (!files.ok) return files;
  const tagIds = normalizeTagIds(Array.isArray(body.tagIds) ? body.tagIds : []);

  const { filePaths, fileIds } = files;
  inTransaction(() => {
    clearCustomTagsFromFiles(filePaths);
    addCustomTagsToFiles(filePaths, tagIds);
  });
  broadcastAll('onCustomTagsUpdated', { action: 'clear', filePaths, tagIds: [] });
  if (tagIds.length > 0) broadcastAll('onCustomTagsUpdated', { action: 'add', filePaths, tagIds });
  broadcastRemoteJson({ type: 'custom-tags-updated', fileIds, tagIds });
  return { ok: true, fileIds, tagIds } as const;
}
