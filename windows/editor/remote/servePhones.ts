import { debounce } from 'es-toolkit';
import { combineDisposers } from '../../../common/base/combineDisposers.ts';
import { isRemoteEditWorkerWindow } from '../../platform/index.ts';
import { inBackground } from '../../state/index.ts';
import { useBrush } from '../brush/brushStore.ts';
import { useEditor, watchEditor } from '../session/editorStore.ts';
import { saveCurrentEdits } from '../session/saving.ts';
import { filePathOf, isLoaded, isSaved } from '../session/selectors.ts';
import { carryOutControls } from './carryOutControls.ts';
import { followPhoneEdit } from './followPhoneEdit.ts';
import { pushToPhones } from './pushToPhones.ts';

const SAVE_DELAY_MS = 220;

/** All that an editor does for phones, which is nothing while none has selected its still. Returns its cleanup. */
export function servePhones(): () => void {
  const { vexaAPI } = window;
  const share = isRemoteEditWorkerWindow() ? pushToPhones : shareWithHiddenEditor;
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
    vexaAPI.onEditParamsUpdated(followPhoneEdit),
    ...(isRemoteEditWorkerWindow() ? [carryOutControls()] : []),
    () => {
      isServing = false;
      stopSharing();
    },
  ]);
}

/**
 * The hidden editor shows the still to phones, and works on it beside this one. Both build on what is stored, so
 * changes made at the desk are saved as soon as they rest. Returns its end.
 */
function shareWithHiddenEditor(): () => void {
  const saveSoon = debounce(() => {
    // Nothing is to be stored. Missing pictures are made by the editor that has stored the edit.
    if (isSaved(useEditor.getState())) return;
    // A save puts the unfinished stroke into the edit, and that change would ask for the next save.
    if (useBrush.getState().gesture) saveSoon();
    else void saveCurrentEdits();
  }, SAVE_DELAY_MS);
  const stopWatching = watchEditor(
    (state) => [state.edit, isLoaded(state)],
    () => saveSoon(),
  );
  return combineDisposers([stopWatching, saveSoon.cancel]);
}
