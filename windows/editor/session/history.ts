/** The states through which undo and redo step. */
import { pick } from 'es-toolkit';
import { DECODE_SETTING_KEYS } from '../../../common/edit/cropState.ts';
import { type Edit, editsEqual } from '../../../common/edit/edit.ts';

const HISTORY_LIMIT = 50;
export const HISTORY_DEBOUNCE_MS = 500;

export interface HistorySnapshot {
  readonly edit: Edit;
  readonly cropEnabled: boolean;
  readonly autoAlsoStraighten: boolean;
}

export interface History {
  /** Oldest first. */
  readonly stack: readonly HistorySnapshot[];
  /** Of the entry that was recorded or restored last. */
  readonly index: number;
}

export const EMPTY_HISTORY: History = { stack: [], index: -1 };

export const decodeSettingsOf = (edit: Edit) => pick(edit, DECODE_SETTING_KEYS);

function makeSnapshot({ edit, cropEnabled, autoAlsoStraighten }: HistorySnapshot): HistorySnapshot {
  return { edit, cropEnabled, autoAlsoStraighten };
}

function snapshotsEqual(a: HistorySnapshot, b: HistorySnapshot): boolean {
  return (
    a.cropEnabled === b.cropEnabled &&
    a.autoAlsoStraighten === b.autoAlsoStraighten &&
    (a.edit === b.edit || editsEqual(a.edit, { ...b.edit, ...decodeSettingsOf(a.edit) }))
  );
}

/** Whether `now` equals the current entry, so that there is nothing to record. */
export function isRecorded({ stack, index }: History, now: HistorySnapshot): boolean {
  const entry = stack[index];
  return !entry || snapshotsEqual(entry, now);
}

/** Adds `now` as a step. Steps that could have been redone are dropped. */
export function withRecorded(history: History, now: HistorySnapshot): History {
  if (isRecorded(history, now)) return history;
  const stack = [...history.stack.slice(0, history.index + 1), makeSnapshot(now)].slice(-HISTORY_LIMIT);
  return { stack, index: stack.length - 1 };
}

export const historyFrom = (first: HistorySnapshot): History => ({ stack: [makeSnapshot(first)], index: 0 });
