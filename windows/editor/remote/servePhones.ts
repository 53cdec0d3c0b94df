import { combineDisposers } from '../../../common/base/combineDisposers.ts';
import { isRemoteEditWorkerWindow } from '../../platform/index.ts';
import { inBackground } from '../../state/index.ts';
import { useBrush } from '../brush/brushStore.ts';
import { useEditor, watchEditor } from '../session/editorStore.ts';
import { saveCurrentEdits } from '../session/saving.ts';
import { filePathOf, isSaved } from '../session/selectors.ts';
import { carryOutControls } from './carryOutControls.ts';
import { followPhoneEdit } from './followPhoneEdit.ts';
import { pushToPhones } from './pushToPhones.ts';

/** So that a drag or a turn of the wheel is stored only once. */
const SAVE_DELAY_MS = 220;

/** All that an editor does for phones. Returns its cleanup. */
export function servePhones(): () => void {
  return combineDisposers([
    window.vexaAPI.onEditParamsUpdated(followPhoneEdit),
    ...(isRemoteEditWorkerWindow()
      ? [carryOutControls(), saveAtRest(), whileSelected(pushToPhones)]
      : [whileSelected(saveAtRest)]),
  ]);
}

/** Runs `share` while a phone has selected the open still. Returns its cleanup. */
function whileSelected(share: () => () => void): () => void {
  const { vexaAPI } = window;
  let isServing = true;
  let stopSharing = () => {};

  // Begins anew at each selection, since the phone that has just selected a still has no picture of it.
  const follow = (selected: string[]) => {
    stopSharing();
    if (!isServing || selected.length === 0) return;
    stopSharing = watchEditor(
      ({ still }) => [still],
      (state) => selected.includes(filePathOf(state)) && share(),
    );
  };
  inBackground(vexaAPI.remoteWebSelectedFiles(), follow);

  return combineDisposers([
    vexaAPI.onRemoteWebSelectedFiles(follow),
    () => {
      isServing = false;
      stopSharing();
    },
  ]);
}

/**
 * Saves the edit whenever it has stayed unchanged for a moment. The hidden editor and an editor at the desk can have
 * the same still open, and each learns of the other's changes once they are stored. Phones, too, wait until their
 * changes are stored. Returns a function that ends this.
 */
function saveAtRest(): () => void {
  const save = () => {
    const state = useEditor.getState();
    // A save would end the brush stroke that is being painted. The end of the stroke changes the edit, which is then
    // saved.
    if (useBrush.getState().gesture) return;
    // Without unsaved changes, a save would only draw the edit's missing preview and thumbnail. The editor that has
    // stored the edit draws them.
    if (!isSaved(state)) void saveCurrentEdits();
  };
  return watchEditor(
    ({ still, edit }) => [still, edit],
    () => {
      const timer = setTimeout(save, SAVE_DELAY_MS);
      return () => clearTimeout(timer);
    },
  );
}
