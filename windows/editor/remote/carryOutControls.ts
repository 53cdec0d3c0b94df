/** The hidden editor carries out what phones ask for: one control at a time, and each only once its still is open. */
import { combineDisposers } from '../../../common/base/combineDisposers.ts';
import { withTimeLimit } from '../../../common/base/withTimeLimit.ts';
import type { RemoteWebControl } from '../../../common/remote/remoteWeb.ts';
import { persistedEditState } from '../../edit/index.ts';
import { type EditorState, untilEditor, useEditor, watchEditor } from '../session/editorStore.ts';
import { untilStoredEditIsRead } from '../session/followLibrary.ts';
import { pictureProblemOf } from '../session/problems.ts';
import { filePathOf, isAutoToneAnalysisPending, isLoaded, isReady } from '../session/selectors.ts';
import { type PhoneAction, phoneActions } from './phoneActions.ts';

/** How long to wait for the still's edit, and once more for its picture. The main process gives up a little later. */
const WAITING_LIMIT_MS = 25_000;

/** Returns its cleanup. */
export function carryOutControls(): () => void {
  const { vexaAPI } = window;
  const announcing = setTimeout(vexaAPI.remoteWebWorkerIdle);
  return combineDisposers([
    () => clearTimeout(announcing),
    vexaAPI.onRemoteWebControl(async (control) => {
      persistedEditState.postponeArtifactJobs();
      await carryOut(control).catch((error) => console.error(`"${control.action}" failed:`, error));
      vexaAPI.remoteWebWorkerIdle();
    }),
    // Nobody sees the hidden editor's canvas. Without a size it is not drawn, so only the phone's picture costs time.
    watchEditor(
      ({ areaSize }) => [areaSize.width],
      () => useEditor.setState({ areaSize: { width: 0, height: 0 } }),
    ),
  ]);
}

export async function carryOut(control: RemoteWebControl): Promise<void> {
  const action = phoneActions.get(control.action);
  const isOpen = (state: EditorState) => filePathOf(state) === control.filePath && isLoaded(state);
  await until(isOpen);
  await untilStoredEditIsRead();
  await until((state) => !isOpen(state) || hasWhatItNeeds(action, state));
  if (isOpen(useEditor.getState())) await action?.run(control);
}

function hasWhatItNeeds(action: PhoneAction | undefined, state: EditorState): boolean {
  if (!action?.needs) return true;
  if (!isReady(state)) return state.gpu === 'none' || pictureProblemOf(state) === 'edit.problem.noPicture';
  return action.needs === 'picture' || !isAutoToneAnalysisPending(state);
}

const until = (holds: (state: EditorState) => boolean) => withTimeLimit(WAITING_LIMIT_MS, untilEditor(holds));
