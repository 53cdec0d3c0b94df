/** Level and Upright in the editor. */
import { create } from 'zustand';
import {
  applyGeometryAutoState,
  GEOMETRY_AUTO_OFF,
  type GeometryAuto,
} from '../../../common/edit/auto/autoGeometry.ts';
import type { GeometryAutoMode } from '../../../common/edit/geometry.ts';
import { detectLevel, detectUpright } from '../../edit/index.ts';
import { commit, pushImmediateHistorySnapshot } from '../session/commit.ts';
import { useEditor } from '../session/editorStore.ts';
import { isLoaded, isReady } from '../session/selectors.ts';
import { getShownStill } from '../surface/liveSurface.ts';

/** Whether Upright's answer is awaited. */
export const useAutoBusy = create<boolean>(() => false);

let upright: AbortController | undefined;

/** Asking for the mode that is on detects again. A detection that fails changes nothing. */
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

/** The answer counts only for the still, the turns and the mode for which it was asked. */
async function measureUpright(): Promise<GeometryAuto | null> {
  const request = new AbortController();
  upright = request;
  const asked = useEditor.getState();
  const stopWatching = useEditor.subscribe((now) => {
    const isSame =
      now.still === asked.still &&
      now.geometryAuto === asked.geometryAuto &&
      now.edit.baseRotationDelta90 === asked.edit.baseRotationDelta90;
    if (!isSame) request.abort();
  });
  useAutoBusy.setState(true);
  try {
    return await detectUpright(getShownStill(), request.signal);
  } finally {
    stopWatching();
    if (upright === request) useAutoBusy.setState(false);
  }
}
