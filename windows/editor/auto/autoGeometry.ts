/** Level and Upright in the editor. */
import { create } from 'zustand';
import { messageOf } from '../../../common/base/errors.ts';
import { haveSameItems } from '../../../common/base/memoize.ts';
import {
  applyGeometryAutoState,
  GEOMETRY_AUTO_OFF,
  type GeometryAuto,
} from '../../../common/edit/auto/autoGeometry.ts';
import { GEOMETRY_SLIDER_KEYS } from '../../../common/edit/editParams.ts';
import type { GeometryAutoMode } from '../../../common/edit/geometry.ts';
import { detectLevel, detectUpright } from '../../edit/index.ts';
import { commit, pushImmediateHistorySnapshot } from '../session/commit.ts';
import { type EditorState, useEditor } from '../session/editorStore.ts';
import { isLoaded, isReady } from '../session/selectors.ts';
import { showEditorAlert } from '../session/showEditorAlert.ts';
import { getShownStill } from '../surface/liveSurface.ts';

/** Whether the detection for Upright is running. */
export const useAutoBusy = create<boolean>(() => false);

let upright: AbortController | undefined;

/** Choosing the mode that is already on detects again. A detection that fails changes nothing. */
export async function applyAutoMode(mode: GeometryAutoMode): Promise<void> {
  const state = useEditor.getState();
  upright?.abort();
  if (!isLoaded(state) || (mode === 'off' ? state.geometryAuto.mode === 'off' : !isReady(state))) return;
  pushImmediateHistorySnapshot();
  useEditor.setState({ focusedSlider: 'rotation' });
  if (mode === 'all') setGeometryAuto(await measureUpright());
  else setGeometryAuto(mode === 'tilt' ? measureLevel() : GEOMETRY_AUTO_OFF);
}

function setGeometryAuto(next: GeometryAuto | null): void {
  if (!next) return;
  const { edit, geometryAuto } = useEditor.getState();
  commit({ params: applyGeometryAutoState(edit.params, geometryAuto, next) }, 'action');
  useEditor.setState({ geometryAuto: next });
}

export function measureLevel(): GeometryAuto | null {
  try {
    return detectLevel(getShownStill());
  } catch (error) {
    console.error('[Upright Auto] detection failed:', error);
    return null;
  }
}

const geometryOf = ({ still, geometryAuto, edit }: EditorState) => [
  still,
  geometryAuto,
  edit.baseRotationDelta90,
  ...GEOMETRY_SLIDER_KEYS.map((key) => edit.params[key]),
];

/** Null when the still or its geometry has changed before the detection ends, or the user has undone a step. */
async function measureUpright(): Promise<GeometryAuto | null> {
  const request = new AbortController();
  upright = request;
  const asked = useEditor.getState();
  const stopWatching = useEditor.subscribe((now) => {
    const isUndone = now.history.index < asked.history.index;
    if (isUndone || !haveSameItems(geometryOf(now), geometryOf(asked))) request.abort();
  });
  useAutoBusy.setState(true);
  try {
    const detected = await detectUpright(getShownStill());
    return request.signal.aborted ? null : detected;
  } catch (error) {
    console.error('[Upright Auto] detection failed:', error);
    if (!request.signal.aborted)
      void showEditorAlert((t) => t('edit.geometry.uprightFailed', { error: messageOf(error) }));
    return null;
  } finally {
    stopWatching();
    if (upright === request) useAutoBusy.setState(false);
  }
}
