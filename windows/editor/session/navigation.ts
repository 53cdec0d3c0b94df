/** Moving to another still without leaving the editor. */

import { combineDisposers } from '../../../common/base/combineDisposers.ts';
import { beginResponseTrace, markResponseTrace } from '../../edit/index.ts';
import { type DisplayFileEntry, getCurrentVisibleFiles, useFileStore } from '../../state/index.ts';
import { showStill, stepTarget } from '../../still/index.ts';
import { useEditor, watchEditor } from './editorStore.ts';
import { filePathOf, isLoaded, isReady } from './selectors.ts';

/** The sum of the steps that were asked for while a still was loading. */
let queuedSteps = 0;
let lastDirection: -1 | 1 = 1;

/** The host answers by handing the editor the new path. */
export function openEditStillFile(file: DisplayFileEntry): void {
  if (file.mediaType === 'movie') return;
  beginResponseTrace('edit', file.filePath);
  showStill(file);
}

export function navigateStill(direction: -1 | 1): void {
  lastDirection = direction;
  if (!hasArrived()) {
    queuedSteps += direction;
    return;
  }
  const target = upcomingStill();
  if (target) openEditStillFile(target);
}

/** The next still in the direction in which the user moved last. */
export function upcomingStill(): DisplayFileEntry | undefined {
  const files = getCurrentVisibleFiles(useFileStore.getState());
  return stepTarget(files, filePathOf(useEditor.getState()), lastDirection, { skipsClips: true });
}

function hasArrived(): boolean {
  const state = useEditor.getState();
  const path = filePathOf(state);
  return isLoaded(state) && (useFileStore.getState().stillPreviewPath ?? path) === path;
}

/** Steps that lead beyond the end of the list are dropped. */
function takeQueuedStep(): void {
  while (queuedSteps !== 0 && hasArrived()) {
    const direction = queuedSteps > 0 ? 1 : -1;
    queuedSteps -= direction;
    navigateStill(direction);
  }
}

/** Carries out waiting steps, one for each still that has loaded. Returns its cleanup. */
export function followNavigation(): () => void {
  queuedSteps = 0;
  lastDirection = 1;
  return combineDisposers([
    watchEditor(
      (state) => [state.still, isLoaded(state)],
      () => {
        const timer = setTimeout(takeQueuedStep);
        return () => clearTimeout(timer);
      },
    ),
    watchEditor(
      (state) => [isReady(state)],
      (state) =>
        isReady(state) &&
        markResponseTrace('edit', filePathOf(state), 'full-display', { loadedFromDb: true }),
    ),
  ]);
}
