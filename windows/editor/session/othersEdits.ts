/** What somebody else has stored of a still while an editor works on it. */
import { isEqual } from 'es-toolkit';
import { normalizeSourceCropRect } from '../../../common/edit/crop.ts';
import { type Edit, editOfRow, isReadableRow, withCameraCrop } from '../../../common/edit/edit.ts';
import type { EditPayload } from '../../../common/edit/editParams.ts';
import { normalizeQuarterTurns } from '../../../common/edit/geometry.ts';
import { payloadOf } from '../../../common/edit/storedEdit.ts';
import { withChanges } from '../../../common/edit/withChanges.ts';
import { withinLimits } from './commit.ts';
import type { EditorState } from './editorStore.ts';
import { newEdit, withQuarterTurns } from './editRules.ts';
import { stillFactsOf } from './selectors.ts';

/** Null when the editor builds on just this, or it can't be read. */
export function othersEditOf(row: EditPayload | null, state: EditorState): Edit | null {
  if (row && !isReadableRow(row)) return null;
  const others = asOpened(row, state);
  const facts = stillFactsOf(state);
  return isEqual(payloadOf(others, facts), payloadOf(state.storedEdit, facts)) ? null : others;
}

function asOpened(row: EditPayload | null, state: EditorState): Edit {
  const edit = withinLimits(row ? editOfRow(row) : newEdit(), state);
  const cameraCrop = normalizeSourceCropRect(state.picture?.developer?.cameraCrop);
  return cameraCrop ? withCameraCrop(edit, cameraCrop) : edit;
}

/** The state of an editor that has taken over what somebody else has stored. */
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

/** Quarter turns of both sides add up, unless they are the same one. Else the crop of one takes back the other's turn. */
function turnedAlong(from: Edit, own: Edit, others: Edit): (edit: Edit) => Edit {
  const [here, there] = [own.baseRotationDelta90, others.baseRotationDelta90];
  const turns = here === there ? here : here + there - from.baseRotationDelta90;
  return (edit) => {
    const added = normalizeQuarterTurns(turns - edit.baseRotationDelta90);
    return added === 0 ? edit : withQuarterTurns(edit, added);
  };
}
