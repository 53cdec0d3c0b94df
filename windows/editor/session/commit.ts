/** Every change of the open still's edit goes through this file, and so do undo and redo. */
import { GEOMETRY_AUTO_OFF, withoutResetSliders } from '../../../common/edit/auto/autoGeometry.ts';
import type { Edit } from '../../../common/edit/edit.ts';
import type { EditParams } from '../../../common/edit/editParams.ts';
import { type AutoToneStatus, type EditorState, useEditor, watchEditor } from './editorStore.ts';
import { autoToneAfterManualChange, withCropRefitted, withinHlgLimits } from './editRules.ts';
import { decodeSettingsOf, HISTORY_DEBOUNCE_MS, withRecorded } from './history.ts';
import {
  baseRotation90Of,
  displaySizeOf,
  isLoaded,
  isNikonHlgSdkEditMode,
  isNikonHlgSource,
} from './selectors.ts';

/**
 * `isOwnStep`: the change is an undo step by itself. Other changes join into one step until the user has paused.
 * `isManual`: sliders and the curve that the change touches no longer belong to auto tone.
 */
const CAUSES = {
  /** A slider, wheel, knob or drag. */
  user: { isOwnStep: false, isManual: true },
  /** A button, a preset, a paste. */
  action: { isOwnStep: true, isManual: true },
  /** Values that take auto tone into account already: a phone's edit, a drag of auto tone's amount. */
  relayed: { isOwnStep: false, isManual: false },
  autoTone: { isOwnStep: true, isManual: false },
} as const;

export type Cause = keyof typeof CAUSES;
type EditChange = Partial<Edit> | ((edit: Edit) => Edit);

/**
 * The canvas already shows the change when this returns. While the stored edit is still being read, nothing is changed.
 */
export function commit(change: EditChange, cause: Cause = 'user'): void {
  if (!isLoaded(useEditor.getState())) return;
  const { isOwnStep, isManual } = CAUSES[cause];
  if (isOwnStep) recordStep();

  const state = useEditor.getState();
  const asked = typeof change === 'function' ? change(state.edit) : { ...state.edit, ...change };
  if (asked === state.edit) return;
  const autoTone = isManual ? autoToneAfterManualChange(state.edit, asked) : asked.autoTone;
  const isModified = autoTone !== asked.autoTone && autoTone?.enabled;
  const hasNewLayer = asked.autoTone !== state.edit.autoTone;
  const edit = withinLimits(refitted({ ...asked, autoTone }, state), state);
  useEditor.setState({
    edit,
    changedAt: Date.now(),
    geometryAuto: withoutResetSliders(state.geometryAuto, edit.params),
    autoToneStatus: isModified ? 'modified' : hasNewLayer ? autoToneStatusOf(asked) : state.autoToneStatus,
    isPlaceholderDismissed: true,
  });
  if (isOwnStep) recordStep();
}

export function commitParams(values: Partial<EditParams>, cause: Cause = 'user'): void {
  commit((edit) => ({ ...edit, params: { ...edit.params, ...values } }), cause);
}

export const autoToneStatusOf = ({ autoTone }: Edit): AutoToneStatus =>
  autoTone?.enabled ? 'applied' : 'idle';

function refitted(edit: Edit, state: EditorState): Edit {
  if (!state.cropEnabled || !state.picture) return edit;
  return withCropRefitted(state.edit, edit, displaySizeOf(state), baseRotation90Of({ ...state, edit }));
}

/** Removes what an HLG NEF can't take under the edit's engine, which a change may have replaced. */
export function withinLimits(edit: Edit, state: EditorState): Edit {
  return isNikonHlgSource(state) ? withinHlgLimits(edit, isNikonHlgSdkEditMode({ ...state, edit })) : edit;
}

/**
 * Applies what the file itself prescribes, such as the camera's crop. The stored edit and all undo steps get it too, so
 * there is nothing to undo and nothing to save.
 */
export function adopt(change: (edit: Edit) => Edit): void {
  useEditor.setState(({ edit, storedEdit, history }) => ({
    edit: change(edit),
    storedEdit: change(storedEdit),
    history: { ...history, stack: history.stack.map((entry) => ({ ...entry, edit: change(entry.edit) })) },
  }));
}

function recordStep(): void {
  const state = useEditor.getState();
  const history = withRecorded(state.history, state);
  if (history !== state.history) useEditor.setState({ history });
}

/** Makes the state on screen an undo step, before a series of changes begins. */
export function pushImmediateHistorySnapshot(): void {
  recordStep();
  useEditor.setState(({ history: { stack, index } }) => ({
    history: { stack: stack.slice(0, index + 1), index },
  }));
}

/** Records a step whenever changes have come to rest. Returns its cleanup. */
export function recordRestingChanges(): () => void {
  return watchEditor(
    ({ edit, cropEnabled, autoAlsoStraighten }) => [edit, cropEnabled, autoAlsoStraighten],
    () => {
      const timer = setTimeout(() => unstoredPaint.isUnderWay() || recordStep(), HISTORY_DEBOUNCE_MS);
      return () => clearTimeout(timer);
    },
  );
}

/** Strokes of the healing brush that are not in the edit yet. */
interface UnstoredPaint {
  /** Whether the user is painting, so that the edit holds only the beginning of a change. */
  isUnderWay: () => boolean;
  /** Commits them at once. */
  flush: () => void;
  /** Answers whether there were any. */
  discard: () => boolean;
}

const NO_PAINT: UnstoredPaint = { isUnderWay: () => false, flush: () => {}, discard: () => false };
let unstoredPaint = NO_PAINT;

/** Returns its cleanup, which puts waiting strokes into the edit. */
export function setUnstoredPaint(paint: UnstoredPaint): () => void {
  unstoredPaint = paint;
  return () => {
    paint.flush();
    if (unstoredPaint === paint) unstoredPaint = NO_PAINT;
  };
}

export const flushUnstoredPaint = () => unstoredPaint.flush();

export function handleUndo(): void {
  if (!unstoredPaint.discard()) stepThroughHistory(-1);
}

export function handleRedo(): void {
  stepThroughHistory(1);
}

function stepThroughHistory(direction: -1 | 1): void {
  // A change of the last half second has no undo step yet.
  recordStep();
  const state = useEditor.getState();
  const index = state.history.index + direction;
  const entry = state.history.stack[index];
  if (!entry) return;
  const edit = withinLimits({ ...entry.edit, ...decodeSettingsOf(state.edit) }, state);
  replaceEdit({ ...entry, edit, history: { ...state.history, index } });
}

/** Puts a whole edit in the place of the open one, as one undo step. */
export function commitWholeEdit(edit: Edit, tools: Partial<EditorState>): void {
  flushUnstoredPaint();
  recordStep();
  replaceEdit({ ...tools, edit });
  recordStep();
}

/**
 * Also clears what belonged to the old edit alone: the state of auto tone, Level and Upright, and the lens source that
 * the user has preferred.
 */
function replaceEdit(change: Partial<EditorState> & { edit: Edit }): void {
  unstoredPaint.discard();
  useEditor.setState({
    changedAt: Date.now(),
    ...change,
    autoToneStatus: autoToneStatusOf(change.edit),
    geometryAuto: GEOMETRY_AUTO_OFF,
    lensSourcePreference: null,
    isPlaceholderDismissed: true,
  });
}
