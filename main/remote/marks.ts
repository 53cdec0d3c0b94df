// Ratings, colour labels and tags that a phone sets. Every window and every phone learns of them.

import { chunk, delay, groupBy } from 'es-toolkit';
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
  getColorLabel,
  getCustomTagAssignmentsForFile,
  getRating,
  inTransaction,
  normalizeTagIds,
} from '../store/index.ts';
import { resolveRemoteFilePathsFromIds } from './listing/fileIds.ts';
import { broadcastRemoteJson } from './phones.ts';

/** Null clears, as 0 does. */
const markOf = (value: unknown) => MARK_VALUES.find((mark) => mark === Math.round(looseNumber(value)));

/** A window draws so many photos anew without a pause that its user notices. */
const PORTION = 100;
const PORTION_MS = 100;

/**
 * Has the windows learn of new marks in portions, since drawing thousands of photos at once would hold them up. A photo
 * may have been marked again before its portion comes, so `tell` gets the mark that is stored by then.
 */
async function tellWindows<Mark>(
  filePaths: string[],
  read: (filePath: string) => Mark,
  tell: (filePaths: string[], mark: Mark) => void,
): Promise<void> {
  for (const [index, portion] of chunk(filePaths, PORTION).entries()) {
    if (index > 0) await delay(PORTION_MS);
    const marks = portion.map((filePath) => ({ filePath, mark: read(filePath) }));
    for (const alike of Object.values(groupBy(marks, ({ mark }) => String(mark)))) {
      const [first] = alike;
      if (first)
        tell(
          alike.map(({ filePath }) => filePath),
          first.mark,
        );
    }
  }
}

export async function setRemoteRating(body: UnknownRecord) {
  const files = await resolveRemoteFilePathsFromIds(body.fileIds);
  if (!files.ok) return files;
  const rating = markOf(body.rating);
  if (rating === undefined) return { ok: false, error: 'Invalid rating' } as const;

  const { filePaths, fileIds } = files;
  batchSetRating(filePaths, rating);
  for (const filePath of filePaths) syncSingleRating(filePath, rating);
  broadcastRemoteJson({ type: 'rating-updated', fileIds, rating });
  await tellWindows(filePaths, getRating, (marked, stored) =>
    broadcastAll('onRatingUpdated', { filePaths: marked, rating: stored }),
  );
  return { ok: true, fileIds, rating } as const;
}

export async function setRemoteColorLabel(body: UnknownRecord) {
  const files = await resolveRemoteFilePathsFromIds(body.fileIds);
  if (!files.ok) return files;
  const colorId = markOf(body.colorId);
  if (colorId === undefined) return { ok: false, error: 'Invalid color label' } as const;

  const { filePaths, fileIds } = files;
  batchSetColorLabel(filePaths, colorId);
  broadcastRemoteJson({ type: 'color-label-updated', fileIds, colorId });
  await tellWindows(filePaths, getColorLabel, (marked, stored) =>
    broadcastAll('onColorLabelUpdated', { filePaths: marked, colorId: stored }),
  );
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
  broadcastRemoteJson({ type: 'custom-tags-updated', fileIds, tagIds });
  await tellWindows(filePaths, getCustomTagAssignmentsForFile, (marked, stored) => {
    broadcastAll('onCustomTagsUpdated', { action: 'clear', filePaths: marked, tagIds: [] });
    if (stored.length > 0)
      broadcastAll('onCustomTagsUpdated', { action: 'add', filePaths: marked, tagIds: stored });
  });
  return { ok: true, fileIds, tagIds } as const;
}
