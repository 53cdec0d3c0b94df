import { thumbOrientationStyle } from '../../common/metadata/orientation.ts';
import type { RemoteFileItem } from '../../common/remote/library.ts';
import { REMOTE_THUMBNAIL_PATH } from '../../common/remote/routes.ts';
import { element } from '../page/elements.ts';
import { getJson } from '../server/requests.ts';
import { syncRemoteFileState } from './libraryState.ts';

/** Each pause is longer than the last, so that a photo which can't be read isn't asked for every few seconds. */
const PAUSE = { firstMs: 1400, growth: 1.2, longestMs: 60_000 };

/**
 * While the desktop is still making a thumbnail, or waits for the photo's disk, loading it fails. It is asked for again at
 * growing intervals.
 */
export function createThumbnail(first: RemoteFileItem) {
  const image = element('img', { alt: '', loading: 'lazy', decoding: 'async', draggable: false });
  let file = first;
  let isWaiting = true;
  let retries = 0;
  let retry: ReturnType<typeof setTimeout> | undefined;
  /** A browser does not ask again for an address that it shows. */
  const askAgain = () => {
    if (image.isConnected) image.src = `${addressOf(file)}&_retry=${Date.now()}`;
  };

  image.onerror = () => {
    clearTimeout(retry);
    retry = setTimeout(askAgain, Math.min(PAUSE.firstMs * PAUSE.growth ** retries++, PAUSE.longestMs));
  };
  image.onload = () => {
    image.classList.add('is-loaded');
    refreshOrientation(file).catch((error) => console.warn(error));
  };

  return {
    image,
    /** Not asked for yet, or out of date. */
    isWaiting: () => isWaiting,
    load(): void {
      isWaiting = false;
      retries = 0;
      if (image.src) askAgain();
      else image.src = addressOf(file);
    },
    outdate(): void {
      isWaiting = true;
    },
    follow(changed: RemoteFileItem): void {
      file = changed;
      image.style.transform =
        thumbOrientationStyle(file.orientation, file.preRotated === true)?.transform ?? '';
    },
  };
}

function addressOf({ id, mtime, fileSize, orientation, preRotated }: RemoteFileItem): string {
  const version = [mtime, fileSize, orientation ?? 1, preRotated ? 1 : 0].join('-');
  return `${REMOTE_THUMBNAIL_PATH}${encodeURIComponent(id)}?v=${encodeURIComponent(version)}`;
}

/** The desktop may have learnt the orientation only while it made the thumbnail. */
async function refreshOrientation(file: RemoteFileItem): Promise<void> {
  const question = { fileId: file.id, failure: `The orientation of ${file.name} is not known` };
  const answer = await getJson('/api/thumbnail-meta/', question);
  const orientation = answer.orientation ?? file.orientation;
  const preRotated = answer.preRotated ?? file.preRotated;
  if (orientation !== file.orientation || preRotated !== file.preRotated) {
    syncRemoteFileState([file.id], { orientation, preRotated });
  }
}
