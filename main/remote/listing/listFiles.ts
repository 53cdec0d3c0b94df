/*
 * Answers a phone's request for files by joining a first part, made here, with a rest that the
 * catalog has already written as JSON. Only the first files get fresh thumbnail metadata and a
 * place in the thumbnail queue. The same queue is filled ahead of any request from the newest
 * paths.
 */
import { pick } from 'es-toolkit';
import { messageOf } from '../../../common/base/errors.ts';
import {
  REMOTE_PREVIEW_SETTING_KEYS,
  type RemoteFilterAnswer,
  type RemoteLibraryListing,
} from '../../../common/remote/library.ts';
import { readUiStateSettings } from '../../store/index.ts';
import { queueRemoteThumbnails, REMOTE_THUMB_PREWARM_LIMIT } from '../pictures/thumbnails.ts';
import { askCatalog } from './catalog.ts';
import type { ListingQuery } from './catalogQuestions.ts';
import { readRemoteThumbMeta } from './fileMeta.ts';

/** A `RemoteLibraryListing` as JSON. The thumbnails that the phone shows first are checked and made ahead. */
export async function listRemoteFiles(query: ListingQuery): Promise<Buffer> {
  const { head, first, others } = await askCatalog('listing', query, REMOTE_THUMB_PREWARM_LIMIT);
  queueRemoteThumbnails(first.map(({ filePath }) => filePath));
  // `files` must stay the last key, because `withMoreFiles` cuts the text open at its end.
  const listing: RemoteLibraryListing = {
    ...head,
    settings: pick(readUiStateSettings(), REMOTE_PREVIEW_SETTING_KEYS),
    files: await Promise.all(
      first.map(async ({ filePath, item }) => ({ ...item, ...(await readRemoteThumbMeta(filePath)) })),
    ),
  };
  return withMoreFiles(listing, others);
}

/** The files end the listing's text, so the others can be joined to them without being parsed on the main loop. */
function withMoreFiles(listing: RemoteLibraryListing, moreFilesJson: Uint8Array): Buffer {
  const json = JSON.stringify(listing);
  // With nothing to add, the text is complete. This also covers an empty list, where the comma
  // below would break the JSON.
  if (listing.files.length === listing.filteredCount) return Buffer.from(json);
  // '{"files":[1]}' and '[2,3]' become '{"files":[1,' and '2,3]' and '}'. The closing bracket of
  // the second array ends the joined one.
  const leftOpen = `${json.slice(0, -']}'.length)},`;
  return Buffer.concat([Buffer.from(leftOpen), moreFilesJson.subarray('['.length), Buffer.from('}')]);
}

export const listRemoteFilterOptions = (query: ListingQuery): Promise<RemoteFilterAnswer> =>
  askCatalog('filterOptions', query);

/** Never fails. */
export async function prewarmRemoteThumbnails(): Promise<void> {
  try {
    // Awaited inside the `try`, so that a failed question ends as a warning and not as a
    // rejection.
    const paths = await askCatalog('newestPaths', REMOTE_THUMB_PREWARM_LIMIT);
    queueRemoteThumbnails(paths);
    console.log(`[remote-web] queued ${paths.length} thumbnails for server prewarm`);
  } catch (error) {
    console.warn(`[remote-web] no thumbnails were queued for server prewarm: ${messageOf(error)}`);
  }
}
