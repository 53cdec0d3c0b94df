/** A decode by the Nikon SDK takes seconds, so its settings are chosen first and then applied together. */
import { isEqual, pick } from 'es-toolkit';
import { useEffect, useState } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { DEFAULT_EDIT, type Edit } from '../../../../common/edit/edit.ts';
import { isPictureControlAllowedForSource } from '../../../../common/edit/looks.ts';
import { commit } from '../../session/commit.ts';
import { type EditorState, useEditor } from '../../session/editorStore.ts';
import { isNikonHlgSdkEditMode, isNikonHlgSource } from '../../session/selectors.ts';

const lookOf = (edit: Edit) =>
  pick(edit, ['pictureControl', 'pcApplyLevel', 'activeDLighting', 'sdkNoiseReduction']);

export type Look = ReturnType<typeof lookOf>;

const DEFAULT_LOOK = lookOf(DEFAULT_EDIT);

/** Choices that are not applied yet go when another still opens, when another look is applied, and on undo and redo. */
function dropsChoices(state: EditorState, before: EditorState): boolean {
  const hasStepped =
    state.history.stack === before.history.stack && state.history.index !== before.history.index;
  return state.still !== before.still || hasStepped || !isEqual(lookOf(state.edit), lookOf(before.edit));
}

export function usePendingLook() {
  const applied = useEditor(useShallow(({ edit }) => lookOf(edit)));
  const isHlg = useEditor(isNikonHlgSource);
  const lacksDLighting = useEditor(isNikonHlgSdkEditMode);
  const [choices, setChoices] = useState<Partial<Look> | null>(null);
  useEffect(
    () => useEditor.subscribe((state, before) => dropsChoices(state, before) && setChoices(null)),
    [],
  );

  // That a file is HLG may be known only with its decode, after a look was chosen that it can't take.
  const chosen = { ...applied, ...choices };
  const pending: Look = {
    ...chosen,
    ...(!isPictureControlAllowedForSource(chosen.pictureControl, isHlg) &&
      pick(DEFAULT_LOOK, ['pictureControl', 'pcApplyLevel'])),
    ...(lacksDLighting && pick(DEFAULT_LOOK, ['activeDLighting'])),
  };
  const isDirty = !isEqual(pending, applied);
  const applyLook = (look: Look) => {
    setChoices(null);
    commit(look, 'action');
  };
  return {
    pending,
    isDirty,
    isDefault: !isDirty && isEqual(applied, DEFAULT_LOOK),
    choose: (changed: Partial<Look>) => setChoices({ ...choices, ...changed }),
    apply: () => applyLook(pending),
    reset: () => applyLook(DEFAULT_LOOK),
  };
}
