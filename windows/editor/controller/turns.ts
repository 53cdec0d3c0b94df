/** A knob that is turned fast sends many times a frame, and each commit draws. So turns are committed once a frame. */
import type { Edit } from '../../../common/edit/edit.ts';
import { commit } from '../session/commit.ts';
import { type OpenStill, useEditor } from '../session/editorStore.ts';

/** A window that is covered or minimised gets no frames. */
const WITHOUT_FRAMES_MS = 250;

type Turn = (edit: Edit) => Edit;

let waiting:
  | { still: OpenStill | null; turns: Turn[]; frame: number; timer: ReturnType<typeof setTimeout> }
  | undefined;

export function commitInNextFrame(turn: Turn): void {
  const { still } = useEditor.getState();
  if (waiting?.still !== still) flushTurns();
  waiting ??= {
    still,
    turns: [],
    frame: requestAnimationFrame(flushTurns),
    timer: setTimeout(flushTurns, WITHOUT_FRAMES_MS),
  };
  waiting.turns.push(turn);
}

/** Applies the waiting turns before what must come after them. Turns for a still that has been left are dropped. */
export function flushTurns(): void {
  if (!waiting) return;
  const { still, turns, frame, timer } = waiting;
  waiting = undefined;
  cancelAnimationFrame(frame);
  clearTimeout(timer);
  if (still === useEditor.getState().still)
    commit((edit) => turns.reduce((turned, turn) => turn(turned), edit));
}
