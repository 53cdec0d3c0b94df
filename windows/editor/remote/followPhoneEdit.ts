import type { EditParamsUpdate } from '../../../bridge/contract/editParameters.ts';
import { parseRecordJson } from '../../../common/base/json.ts';
import { type Edit, editOfRow } from '../../../common/edit/edit.ts';
import { normalizeEditParams } from '../../../common/edit/editParams.ts';
import { NO_CROP } from '../../../common/remote/crop.ts';
import { isRemoteEditWorkerWindow } from '../../platform/index.ts';
import { commit } from '../session/commit.ts';
import { useEditor } from '../session/editorStore.ts';
import { untilStoredEditIsRead } from '../session/followLibrary.ts';
import { isLoaded, isSaved } from '../session/selectors.ts';
import { withRemoteCrop } from './phoneValues.ts';

/**
 * Takes over sliders and crop that the main process has received from a phone (`remote-web-live`) or stored for one
 * (`remote-web-commit`). What editors have stored comes through `followLibrary.ts`.
 */
export async function followPhoneEdit(update: EditParamsUpdate): Promise<void> {
  // The phone's change builds on what editors have stored before it.
  await untilStoredEditIsRead();
  const state = useEditor.getState();
  const { still, storedEdit } = state;
  if (still?.path !== update.filePath || !isLoaded(state)) return;
  const isWorker = isRemoteEditWorkerWindow();

  if (update.source === 'remote-web-live') {
    commit((edit) => withUpdate(edit, update), 'relayed');
    // The hidden editor stores what phones change, so it isn't an unsaved change of this editor.
    if (!isWorker && isSaved(state)) useEditor.setState(({ edit }) => ({ storedEdit: edit }));
  } else if (isWorker && update.source === 'remote-web-commit') {
    // The hidden editor's edit may contain more, such as an auto tone. It is therefore saved once more, as a whole.
    const { paramsJson = '', cropJson } = update;
    // Crop, curves and repairs are stored together, so without a crop none of them is.
    const stored = cropJson === null ? editOfRow({ paramsJson, cropJson }) : withUpdate(storedEdit, update);
    useEditor.setState({ storedEdit: stored, mustSave: 'storedInPart' });
  }
}

function withUpdate(edit: Edit, { paramsJson, cropJson }: EditParamsUpdate): Edit {
  const sliders = parseRecordJson(paramsJson);
  if (!sliders) return edit;
  const moved = { ...edit, params: normalizeEditParams(sliders) };
  if (cropJson === null) return { ...withRemoteCrop(moved, NO_CROP), cropOrientation: null };
  return withRemoteCrop(moved, parseRecordJson(cropJson) ?? undefined);
}
