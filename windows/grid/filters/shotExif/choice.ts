import type { ShotExifDraft } from '../../../state/index.ts';
import type { Axis } from './axes.ts';

/** What is chosen in the dialog, and in each column the value from which a range extends. */
export interface Choice {
  readonly draft: ShotExifDraft;
  readonly anchors: Readonly<Partial<Record<Axis, string>>>;
}

export const EMPTY_CHOICE: Choice = {
  draft: { focalLength: [], focusDistance: [], aperture: [], exposureTime: [], iso: [] },
  anchors: {},
};

export interface HeldKeys {
  shift: boolean;
  /** Command or Control. */
  mod: boolean;
}

/**
 * The choice after a press on a value. Without a key the value replaces the choice, with `mod` it joins or leaves it,
 * and with Shift all values from the anchor on join.
 */
export function pressValue(
  { draft, anchors }: Choice,
  axis: Axis,
  listed: readonly string[],
  value: string,
  { shift, mod }: HeldKeys,
): Choice {
  const chosen = draft[axis];
  const anchor = listed.indexOf(anchors[axis] ?? '');
  if (shift && anchor >= 0) {
    const index = listed.indexOf(value);
    const range = listed.slice(Math.min(anchor, index), Math.max(anchor, index) + 1);
    return { draft: { ...draft, [axis]: [...new Set([...chosen, ...range])] }, anchors };
  }
  const isLeaving = mod && chosen.includes(value);
  const others = mod ? chosen.filter((other) => other !== value) : [];
  return {
    draft: { ...draft, [axis]: isLeaving ? others : [...others, value] },
    anchors: { ...anchors, [axis]: value },
  };
}

export function clearColumn({ draft, anchors }: Choice, axis: Axis): Choice {
  return { draft: { ...draft, [axis]: [] }, anchors: { ...anchors, [axis]: undefined } };
}

export function chooseColumn({ draft, anchors }: Choice, axis: Axis, listed: readonly string[]): Choice {
  return { draft: { ...draft, [axis]: listed }, anchors };
}
