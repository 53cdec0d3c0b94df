/** While the user works on one still, the main process develops the next into its cache, and its preview is loaded. */
import { combineDisposers } from '../../../common/base/combineDisposers.ts';
import type { DecodeOrder } from '../../../common/decoding/rawDecoding.ts';
import { editOfRow } from '../../../common/edit/edit.ts';
import { resolveEditMode } from '../../../common/edit/engine.ts';
import { decodeOrderOf } from '../../edit/index.ts';
import { isRemoteEditWorkerWindow } from '../../platform/index.ts';
import { useFileStore } from '../../state/index.ts';
import { type EditorState, watchEditor } from '../session/editorStore.ts';
import { upcomingStill } from '../session/navigation.ts';
import { canShowDecodes, isDeveloping, isReady } from '../session/selectors.ts';
import { quickPreviewOf } from './followPreview.ts';

const isAtRest = (state: EditorState) => isReady(state) && !isDeveloping(state) && canShowDecodes(state);

/** Returns its cleanup. */
export function prefetchUpcomingStill(): () => void {
  // A phone picks its stills in no order.
  if (isRemoteEditWorkerWindow()) return () => {};
  return combineDisposers([
    () => window.vexaAPI.editmodePrefetchDecode('editor', null),
    watchEditor(
      (state) => [state.still, isAtRest(state)],
      (state) => isAtRest(state) && void orderUpcoming(state),
    ),
  ]);
}

async function orderUpcoming(state: EditorState): Promise<void> {
  try {
    const path = upcomingStill()?.filePath;
    const order = path ? await orderFor(path, state) : null;
    if (state.still?.signal.aborted) return;
    window.vexaAPI.editmodePrefetchDecode('editor', order);
    if (order) await quickPreviewOf(order.filePath);
  } catch (error) {
    console.warn('[EditMode] the next still could not be prepared:', error);
  }
}

async function orderFor(path: string, { rawSettings, offers }: EditorState): Promise<DecodeOrder | null> {
  const { editedFilePaths, resolveVariantSourcePath } = useFileStore.getState();
  const sourcePath = resolveVariantSourcePath(path);
  const edit = editOfRow(editedFilePaths.has(path) ? await window.vexaAPI.editParamsGet(path) : null);
  const engine = resolveEditMode(edit, { sourcePath, rawSettings, offers });
  return decodeOrderOf({ sourcePath, engine, edit, rawSettings });
}
