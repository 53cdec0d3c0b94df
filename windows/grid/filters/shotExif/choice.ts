import { pick } from 'es-toolkit';
import { createDefaultFilters, type FilterState, type ShotExifDraft } from '../../../state/index.ts';
import { AXIS_ORDER, type Axis } from './axes.ts';

/** What is chosen in the dialog, and in each column the value from which a range extends. */
export interface Choice {
  readonly draft: ShotExifDraft;
  readonly anchors: Readonly<Partial<Record<Axis, string>>>;
}

/** The choice that the dialog opens with. */
export const choiceOf = (filters: FilterState): Choice => ({
  draft: pick(
    filters,
    AXIS_ORDER.map(({ axis }) => axis),
  ),
  anchors: {},
});

export const EMPTY_CHOICE = choiceOf(createDefaultFilters());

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
