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

/** For what has come from a phone and not from an editor. */
export async function followPhoneEdit(update: EditParamsUpdate): Promise<void> {
  // It builds on what editors have stored before.
  await untilStoredEditIsRead();
  const state = useEditor.getState();
  const { still, storedEdit } = state;
  if (still?.path !== update.filePath || !isLoaded(state)) return;
  const isWorker = isRemoteEditWorkerWindow();

  if (update.source === 'remote-web-live') {
    commit((edit) => withUpdate(edit, update), 'relayed');
    // The hidden editor stores a phone's moves, and knows more of them than this one.
    if (!isWorker && isSaved(state)) useEditor.setState(({ edit }) => ({ storedEdit: edit }));
  } else if (isWorker && update.source === 'remote-web-commit') {
    // The hidden editor may be ahead of that, by an auto tone or a reset. Its own save is about to follow.
    const { paramsJson = '', cropJson } = update;
    // Without a crop, the curves and repairs that are kept beside it are not stored either.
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
