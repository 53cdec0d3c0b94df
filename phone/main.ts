// The page that the desktop serves to phones and tablets. It is plain TypeScript without a framework: its states change
// through `update`, and what is on the screen follows through `watch`, both in `page/state.ts`. The desktop holds all
// photos and edits, so what the page keeps is only a copy, or has yet to be answered.
import './page/page.css';
import './page/controls.css';
import { commitParams } from './edit/liveEdit.ts';
import { createLibrary } from './library/library.ts';
import { loadFiles } from './library/loadFiles.ts';
import { bound, box, element } from './page/elements.ts';
import { createHeader } from './page/header.ts';
import { listenForKeys } from './page/keyboard.ts';
import { screen } from './page/screen.ts';
import { showFailure } from './page/status.ts';
import { keepWayBack } from './page/wayBack.ts';
import { connect, watchForSilence } from './server/connect.ts';
import { createLoginGate } from './server/loginGate.ts';
import { checkAuthStatus } from './server/requests.ts';
import { createViewer } from './viewer/viewer.ts';

const root = box('', createHeader(), element('main', {}, createLibrary(), createViewer()));
document.body.append(
  bound(root, () => ({ className: `app mode-${screen.mode}` })),
  createLoginGate(enter),
);
listenForKeys();
keepWayBack();
watchForSilence();
// The phone may drop a page that rests in the background, without a word.
document.addEventListener('visibilitychange', () => document.hidden && commitParams('hidden'));

checkAuthStatus()
  // When the desktop doesn't answer, connecting is tried until it does.
  .catch(() => true)
  .then((isAdmitted) => (isAdmitted ? enter() : undefined))
  .catch(showFailure);

function enter(): Promise<void> {
  connect();
  return loadFiles();
}
