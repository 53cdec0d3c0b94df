/**
 * How the edits of several editors are merged.
 *
 * The same still can be edited in two windows at once, from phones through the hidden editor, and by a paste in the
 * grid. Each of them stores the whole edit, so the last one to save would undo the work of the others. Therefore:
 *
 * 1. An editor remembers the stored edit that its changes build on: `storedEdit`, and `storedRow` as its record.
 * 2. A save names that record. If the library holds another one by then, the main process refuses the save.
 * 3. The editor reads the new record, makes its own changes since `storedEdit` to it (`withChanges`), and saves again.
 * 4. When it hears that another one has stored an edit, it merges in the same way at once, as one undo step.
 *
 * An edit must never replace one that it was not merged with. The only exception is a reset at the desk, which replaces
 * everything: the other editors then give up their unsaved changes, so that none of them brings the old edit back.
 */
import { isEqual } from 'es-toolkit';
import { type Edit, editOfRow, isReadableRow, withCameraCrop } from '../../../common/edit/edit.ts';
import type { EditPayload } from '../../../common/edit/editParams.ts';
import { normalizeQuarterTurns } from '../../../common/edit/geometry.ts';
import { payloadOf } from '../../../common/edit/storedEdit.ts';
import { withChanges } from '../../../common/edit/withChanges.ts';
import { withinLimits } from './commit.ts';
import type { EditorState } from './editorStore.ts';
import { newEdit, withQuarterTurns } from './editRules.ts';
import { stillFactsOf } from './selectors.ts';

/** The edit in a stored record. Null when it is the one that this editor builds on already, or can't be read. */
export function othersEditOf(row: EditPayload | null, state: EditorState): Edit | null {
  if (row && !isReadableRow(row)) return null;
  const others = asOpened(row, state);
  const facts = stillFactsOf(state);
  return isEqual(payloadOf(others, facts), payloadOf(state.storedEdit, facts)) ? null : others;
}

function asOpened(row: EditPayload | null, state: EditorState): Edit {
  const edit = withinLimits(row ? editOfRow(row) : newEdit(), state);
  const cameraCrop = state.picture?.cameraCrop;
  return cameraCrop ? withCameraCrop(edit, cameraCrop) : edit;
}

/** The editor's state with the edit of another editor, and its own unsaved changes on top. */
export function withOthersEdit(row: EditPayload | null, state: EditorState): EditorState {
  const storedEdit = othersEditOf(row, state);
  return storedEdit
    ? { ...state, storedEdit, storedRow: row, edit: withOwnChanges(storedEdit, state) }
    : state;
}

/** Lays what this editor has changed since its last save over the edit of somebody else. */
function withOwnChanges(others: Edit, state: EditorState): Edit {
  const { edit: own, storedEdit: from } = state;
  const turned = turnedAlong(from, own, others);
  return withChanges(turned(others), { from: turned(from), to: turned(own) });
}

/**
 * Turns all three edits to the same position before they are merged. Turns and crop are merged as a whole, so the crop
 * of one editor would otherwise undo the turn of the other. Quarter turns of both add up, unless they are the same.
 */
function turnedAlong(from: Edit, own: Edit, others: Edit): (edit: Edit) => Edit {
  const [here, there] = [own.baseRotationDelta90, others.baseRotationDelta90];
  const turns = here === there ? here : here + there - from.baseRotationDelta90;
  return (edit) => {
    const added = normalizeQuarterTurns(turns - edit.baseRotationDelta90);
    return added === 0 ? edit : withQuarterTurns(edit, added);
  };
}
