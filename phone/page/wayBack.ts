/** The phone's own way back, by a gesture or a button, leads from a photo to the library and not off the page. */
import { backToLibrary } from './navigation.ts';
import { isLibraryMode } from './screen.ts';
import { watch } from './state.ts';

const PHOTO = { isPhoto: true };

const isAtPhoto = () => history.state?.isPhoto === true;

export function keepWayBack(): void {
  let isGoingBack = false;

  /** The browser's history has one entry more while a photo is open. */
  function follow(): void {
    if (isGoingBack || isLibraryMode() !== isAtPhoto()) return;
    if (isAtPhoto()) {
      isGoingBack = true;
      history.back();
    } else history.pushState(PHOTO, '');
  }

  addEventListener('popstate', () => {
    if (!isGoingBack && !isAtPhoto() && !isLibraryMode()) backToLibrary();
    isGoingBack = false;
    follow();
  });
  watch(isLibraryMode, follow);
}
