/** The beginning and the end of the work on one still. */
import { normalizeRawSettings, type RawSettings } from '../../../common/decoding/rawSettings.ts';
import { type Edit, editOfRow, isReadableRow } from '../../../common/edit/edit.ts';
import type { EditParamsRow } from '../../../common/edit/editParams.ts';
import { type EditEngine, engineOffersOf } from '../../../common/edit/engine.ts';
import { isLegacyDefaultLikeEditRow } from '../../../common/edit/storedEdit.ts';
import { reportFailure, useFileStore } from '../../state/index.ts';
import { findStoredPreview } from '../results/placeholder.ts';
import { autoToneStatusOf } from './commit.ts';
import { type EditorState, NO_STILL, type OpenStill, useEditor } from './editorStore.ts';
import { newEdit } from './editRules.ts';
import { endOfWrites, type PendingWrite, removeStoredEdit, takeFailedWrite } from './editWrites.ts';
import { historyFrom } from './history.ts';
import { withOthersEdit } from './othersEdits.ts';
import { saveCurrentEdits } from './saving.ts';
import { isLoaded } from './selectors.ts';

let opening = new AbortController();

/** Saves the still that was open. Resolves when the new one's edit is there, or another still has been opened. */
export async function openStill(path: string, sourcePath: string): Promise<void> {
  void saveCurrentEdits();
  const still = begin(path, sourcePath);
  const [row, rawSettings, installed] = await Promise.all([
    attempt('stored edit', readRow(path)),
    attempt('RAW settings', window.vexaAPI.rawGetSettings().then(normalizeRawSettings)),
    attempt('installed engines', window.vexaAPI.editmodeInstalledEngines()),
  ]);
  if (still.signal.aborted) return;

  useEditor.setState({
    ...(rawSettings && { rawSettings }),
    ...(installed && { offers: engineOffersOf(installed) }),
  });
  const unsaved = takeFailedWrite(path);
  if (unsaved) takeUpAgain(unsaved, row);
  else if (row === undefined) finishLoading(newEdit(), { status: 'unreadable' });
  else applyRow(still, row, rawSettings);
}

export function closeStill(): void {
  void saveCurrentEdits();
  opening.abort();
  useEditor.setState(NO_STILL);
}

/** Discards the edit of the open still, and starts afresh with another engine. */
export function restartEditSessionWithMode(engine: EditEngine): void {
  const state = useEditor.getState();
  const { still, storedEdit, storedRow } = state;
  if (!still || !isLoaded(state)) return;
  begin(still.path, still.sourcePath);
  finishLoading({ ...newEdit(), engine, enginePinned: true }, { storedEdit, storedRow, mustSave: 'reset' });
  void saveCurrentEdits();
}

function begin(path: string, sourcePath: string): OpenStill {
  opening.abort();
  opening = new AbortController();
  const still = { path, sourcePath, signal: opening.signal };
  const metadata = useFileStore.getState().fileMetadataMap.get(sourcePath) ?? null;
  useEditor.setState({ ...NO_STILL, still, metadata, status: 'loading' });
  return still;
}

export async function readRow(path: string): Promise<EditParamsRow | null> {
  await endOfWrites(path);
  return window.vexaAPI.editParamsGet(path);
}

/** Undefined when the request has failed. */
async function attempt<Answer>(what: string, request: Promise<Answer>): Promise<Answer | undefined> {
  try {
    return await request;
  } catch (error) {
    console.warn(`[EditMode] the ${what} could not be read:`, error);
    return undefined;
  }
}

function applyRow(still: OpenStill, row: EditParamsRow | null, rawSettings: RawSettings | undefined): void {
  const files = useFileStore.getState();
  const isMarked = files.editedFilePaths.has(still.path);
  if (!row || isLegacyDefaultLikeEditRow(row, rawSettings)) {
    if (row) removeStoredEdit(still.path, { replaces: row }).catch(reportFailure);
    else if (isMarked) files.removeEditedFilePath(still.path);
    finishLoading(newEdit());
    return;
  }
  if (!isMarked) files.addEditedFilePath(still.path);
  const isReadable = isReadableRow(row);
  finishLoading(editOfRow(row), { status: isReadable ? 'loaded' : 'unreadable', storedRow: row });
  if (isReadable) void findStoredPreview(still);
}

/** Continues with an edit that could not be saved, on top of what another editor has stored since. */
function takeUpAgain({ write, base }: PendingWrite, row: EditParamsRow | null | undefined): void {
  const left = { ...useEditor.getState(), edit: write.edit, storedEdit: base.edit, storedRow: base.row };
  const { edit, storedEdit, storedRow } = row === undefined ? left : withOthersEdit(row, left);
  finishLoading(edit, { storedEdit, storedRow, mustSave: 'failed', changedAt: write.changedAt });
}

/** Sets everything in one update, so that no listener sees the new edit together with a part of the old state. */
function finishLoading(
  edit: Edit,
  more: Partial<Pick<EditorState, 'status' | 'storedEdit' | 'storedRow' | 'mustSave' | 'changedAt'>> = {},
): void {
  useEditor.setState((state) => ({
    status: 'loaded',
    edit,
    storedEdit: edit,
    storedRow: null,
    history: historyFrom({ ...state, edit }),
    autoToneStatus: autoToneStatusOf(edit),
    ...more,
  }));
}
