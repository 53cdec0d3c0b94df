import { combineDisposers } from '../../../common/base/combineDisposers.ts';
import { isRemoteEditWorkerWindow } from '../../platform/index.ts';
import { inBackground } from '../../state/index.ts';
import { watchEditor } from '../session/editorStore.ts';
import { filePathOf } from '../session/selectors.ts';
import { carryOutControls } from './carryOutControls.ts';
import { followEditUpdate } from './followPhoneEdits.ts';
import { pushToPhones } from './pushToPhones.ts';

/** All that an editor does for phones, which is nothing while none has selected its still. Returns its cleanup. */
export function servePhones(): () => void {
  const { vexaAPI } = window;
  let isServing = true;
  let stopPushing = () => {};

  // Begun afresh at each selection, since the phone that has made it has no picture yet.
  const follow = (selected: string[]) => {
    stopPushing();
    if (!isServing || selected.length === 0) return;
    stopPushing = watchEditor(
      ({ still }) => [still],
      (state) => selected.includes(filePathOf(state)) && pushToPhones(),
    );
  };
  inBackground(vexaAPI.remoteWebSelectedFiles(), follow);

  return combineDisposers([
    vexaAPI.onRemoteWebSelectedFiles(follow),
    vexaAPI.onEditParamsUpdated(followEditUpdate),
    ...(isRemoteEditWorkerWindow() ? [carryOutControls()] : []),
    () => {
      isServing = false;
      stopPushing();
    },
  ]);
}
