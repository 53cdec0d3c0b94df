/** When the edit of the open still is stored. An edit that nobody has changed is neither written nor deleted. */
import { combineDisposers } from '../../../common/base/combineDisposers.ts';
import type { Edit } from '../../../common/edit/edit.ts';
import type { EditPayload } from '../../../common/edit/editParams.ts';
import { isEdited, payloadOf, type StillFacts } from '../../../common/edit/storedEdit.ts';
import { persistedEditState, waitForEditExportOwnership } from '../../edit/index.ts';
import { saveBeforeClose } from '../../state/index.ts';
import { captureArtifactSnapshot, syncPersistedEditArtifacts } from '../results/derivedPictures.ts';
import { flushUnstoredPaint } from './commit.ts';
import { type EditorState, type OpenStill, useEditor, watchEditor } from './editorStore.ts';
import {
  type EditBase,
  type EditWrite,
  editBeforeWrites,
  endOfAllWrites,
  endOfWrites,
  endOfWritesOrRetry,
  writeEdit,
} from './editWrites.ts';
import { withOthersEdit } from './othersEdits.ts';
import { filePathOf, isLoaded, isSaved, stillFactsOf } from './selectors.ts';

const ENGINE_CHANGE_SAVE_MS = 1500;

/** What would be stored for the open still now. */
export function buildPersistedEditState() {
  flushUnstoredPaint();
  return persistedEditOf(useEditor.getState());
}

function persistedEditOf(state: EditorState): { isEdited: boolean; payload: EditPayload } {
  const facts = stillFactsOf(state);
  return { isEdited: isEdited(state.edit, facts), payload: payloadOf(editToStore(state, facts), facts) };
}

/** An edit that was made on a fallback engine's picture is stored with that engine. Falling back alone is no edit. */
function editToStore({ edit, fallbackEngine, picture }: EditorState, facts: StillFacts): Edit {
  const isOnFallback = fallbackEngine !== 'jpg' && fallbackEngine === picture?.engine;
  return isOnFallback && isEdited(edit, facts)
    ? { ...edit, engine: fallbackEngine, enginePinned: true }
    : edit;
}

/**
 * Reads the editor's state before it first waits, so the editor may open another still at once. Answers whether the
 * edit is stored; when it isn't, the user has been told.
 */
export async function saveCurrentEdits(): Promise<boolean> {
  flushUnstoredPaint();
  const state = useEditor.getState();
  const { still, edit, storedEdit, mustSave } = state;
  if (!still || !isLoaded(state)) return false;
  const isChanged = !isSaved(state);
  if (!isChanged && !state.lacksPictures) return endOfWrites(still.path);

  const write = writeOf(still, state, isChanged ? null : state.storedRow);
  useEditor.setState({ storedEdit: edit, mustSave: null, lacksPictures: false });
  if (!isChanged) persistedEditState.scheduleDeferredArtifactJob(still.path, write.makePictures);
  const wasEdited = mustSave !== null || isEdited(storedEdit, stillFactsOf(state));
  if (!isChanged || (!write.payload && !wasEdited)) return endOfWrites(still.path);

  useEditor.setState({ storedRow: write.payload });
  const base = baseOf(still, state);
  const isStored = await writeEdit(write, base);
  if (!still.signal.aborted)
    useEditor.setState(
      isStored ? { status: 'loaded' } : { storedEdit: base.edit, storedRow: base.row, mustSave: 'failed' },
    );
  return isStored;
}

/** `storedRow` is given when nothing has changed, and only the pictures are to be made. */
function writeOf(still: OpenStill, state: EditorState, storedRow: EditPayload | null = null): EditWrite {
  const stored = persistedEditOf(state);
  const snapshot = captureArtifactSnapshot(state, stored.payload);
  return {
    still,
    edit: state.edit,
    payload: stored.isEdited ? stored.payload : null,
    isReset: state.mustSave === 'reset',
    changedAt: state.changedAt,
    makePictures: () => syncPersistedEditArtifacts(snapshot, storedRow ?? stored.payload),
  };
}

function baseOf(still: OpenStill, state: EditorState): EditBase {
  // An earlier save that is still under way may be refused. This save then has to bring its changes along.
  const storedEdit = editBeforeWrites(still.path) ?? state.storedEdit;
  return {
    edit: storedEdit,
    row: state.storedRow,
    rebase: (row) => writeOf(still, withOthersEdit(row, { ...state, storedEdit })),
  };
}

/** Waits for a still that is loading. Answers whether its edit is stored; when it isn't, the user has been told. */
export async function persistCurrentEditStateForExport(targetPath: string): Promise<boolean> {
  const getLiveFilePath = () => filePathOf(useEditor.getState());
  const getOwnerPath = () => (isLoaded(useEditor.getState()) ? getLiveFilePath() : null);
  const isOpen = await waitForEditExportOwnership({ targetPath, getLiveFilePath, getOwnerPath });
  // A still that the user has left was saved then, and one whose edit is being read has no changes yet.
  if (!isOpen) return endOfWritesOrRetry(targetPath);
  const isStored = await saveCurrentEdits();
  if (isStored) void persistedEditState.flushDeferredArtifacts(targetPath);
  return isStored;
}

/** For a window that is about to close or to show something else, and can't make the edited pictures afterwards. */
async function saveWithPictures(): Promise<boolean> {
  const path = filePathOf(useEditor.getState());
  const [isStored] = await Promise.all([saveCurrentEdits(), endOfAllWrites()]);
  if (isStored) await persistedEditState.flushDeferredArtifacts(path);
  return isStored;
}

/**
 * Saves when the window asks, soon after a change of the engine, before the computer sleeps, and when the user turns to
 * another window: from there the still may be copied, moved or put in the trash, and only what is stored goes with it.
 * Returns its cleanup.
 */
export function listenForSavePoints(): () => void {
  window.addEventListener('blur', saveCurrentEdits);
  globalThis.__kivomaFlushEdit = saveWithPictures;
  // A still whose edit is being read has no changes yet.
  globalThis.__kivomaFlushEditForExport = async () => !isLoaded(useEditor.getState()) || saveCurrentEdits();
  return combineDisposers([
    () => {
      window.removeEventListener('blur', saveCurrentEdits);
      globalThis.__kivomaFlushEdit = undefined;
      globalThis.__kivomaFlushEditForExport = undefined;
    },
    saveBeforeClose(async () => void (await saveWithPictures())),
    window.vexaAPI.onSaveEdits(saveCurrentEdits),
    watchEditor(
      ({ still, edit }) => [still, edit.engine],
      ({ edit, storedEdit }) => {
        if (edit.engine === storedEdit.engine) return;
        const timer = setTimeout(saveCurrentEdits, ENGINE_CHANGE_SAVE_MS);
        return () => clearTimeout(timer);
      },
    ),
  ]);
}
