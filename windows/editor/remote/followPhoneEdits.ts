/** Keeps an editor from writing its older edit over what a phone, or the desktop beside a phone, has stored. */
import type { EditParamsUpdate } from '../../../bridge/contract/editParameters.ts';
import { parseRecordJson } from '../../../common/base/json.ts';
import type { Edit } from '../../../common/edit/edit.ts';
import { normalizeEditParams } from '../../../common/edit/editParams.ts';
import { NO_CROP } from '../../../common/remote/crop.ts';
import { isRemoteEditWorkerWindow } from '../../platform/index.ts';
import { commit } from '../session/commit.ts';
import { useEditor } from '../session/editorStore.ts';
import { openStill } from '../session/opening.ts';
import { isLoaded, isSaved } from '../session/selectors.ts';
import { withRemoteCrop } from './phoneValues.ts';

export function followEditUpdate(update: EditParamsUpdate): void {
  const state = useEditor.getState();
  const { still } = state;
  if (still?.path !== update.filePath) return;
  const isWorker = isRemoteEditWorkerWindow();

  if (update.paramsJson === undefined) {
    // Another window has stored or deleted the edit. The editors that a user sees follow that by themselves.
    if (!isWorker) return;
    useEditor.setState({ storedEdit: state.edit, lacksPictures: false });
    void openStill(still.path, still.sourcePath);
  } else if (isWorker && update.source === 'remote-web-commit') {
    // The commit's own control follows, and the whole edit then takes the place of the part that was stored.
    useEditor.setState({ storedEdit: null });
  } else if (isLoaded(state)) {
    commit((edit) => withUpdate(edit, update), 'relayed');
    // The hidden editor stores a phone's moves, and knows more of them than this one.
    if (!isWorker && isSaved(state)) useEditor.setState(({ edit }) => ({ storedEdit: edit }));
  }
}

function withUpdate(edit: Edit, { paramsJson, cropJson }: EditParamsUpdate): Edit {
  const sliders = parseRecordJson(paramsJson);
  if (!sliders) return edit;
  const moved = { ...edit, params: normalizeEditParams(sliders) };
  if (cropJson === null) return { ...withRemoteCrop(moved, NO_CROP), cropOrientation: null };
  return withRemoteCrop(moved, parseRecordJson(cropJson) ?? undefined);
}
