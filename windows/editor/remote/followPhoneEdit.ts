import type { EditParamsUpdate } from '../../../bridge/contract/editParameters.ts';
import { parseRecordJson } from '../../../common/base/json.ts';
import type { Edit } from '../../../common/edit/edit.ts';
import { normalizeEditParams } from '../../../common/edit/editParams.ts';
import { NO_CROP } from '../../../common/remote/crop.ts';
import { isRemoteEditWorkerWindow } from '../../platform/index.ts';
import { commit } from '../session/commit.ts';
import { useEditor } from '../session/editorStore.ts';
import { untilStoredEditIsRead } from '../session/followLibrary.ts';
import { isLoaded, isSaved } from '../session/selectors.ts';
import { withRemoteCrop } from './phoneValues.ts';

/** Shows values that a phone is changing and that are not stored yet. Stored values are shown by `followLibrary.ts`. */
export async function followPhoneEdit(update: EditParamsUpdate): Promise<void> {
  if (update.source !== 'remote-web-live') return;
  // The phone's change builds on what editors have stored before it.
  await untilStoredEditIsRead();
  const state = useEditor.getState();
  if (state.still?.path !== update.filePath || !isLoaded(state)) return;
  commit((edit) => withUpdate(edit, update), 'relayed');
  // The hidden editor stores what phones change. So in other editors, a phone's change doesn't count as unsaved.
  if (!isRemoteEditWorkerWindow() && isSaved(state)) useEditor.setState(({ edit }) => ({ storedEdit: edit }));
}

function withUpdate(edit: Edit, { paramsJson, cropJson }: EditParamsUpdate): Edit {
  const sliders = parseRecordJson(paramsJson);
  if (!sliders) return edit;
  const moved = { ...edit, params: normalizeEditParams(sliders) };
  if (cropJson === null) return { ...withRemoteCrop(moved, NO_CROP), cropOrientation: null };
  return withRemoteCrop(moved, parseRecordJson(cropJson) ?? undefined);
}
