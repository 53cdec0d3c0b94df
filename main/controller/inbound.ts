/*
 * Turns the JSON text of a plug-in into events for the windows. A command goes to the pages that
 * `controlledPages` picks for that command. Knob messages need a `key` as well and go out through
 * `push`, which picks the pages without regard to a command.
 */
import type { EventName, PushedWith } from '../../bridge/contract/index.ts';
import { sendTo } from '../../bridge/main/index.ts';
import { parseRecordJson } from '../../common/base/json.ts';
import { isFiniteNumber } from '../../common/base/numbers.ts';
import { booleanField, defineRecord } from '../../common/base/record.ts';
import { controlledPages } from './editors.ts';

const modifierKeys = defineRecord({
  shiftKey: booleanField(),
  altKey: booleanField(),
  metaKey: booleanField(),
});

/** Passes a plug-in's message on to the windows. What isn't understood may be from a newer plug-in, and is dropped. */
export function handleInbound(text: string): void {
  // Text that yields no record leaves all five undefined, so none of the branches below is taken.
  const { type, key, delta, modifiers, command } = parseRecordJson(text) ?? {};
  if (type === 'command' && typeof command === 'string')
    for (const page of controlledPages(command)) sendTo(page, 'onLoupedeckCommand', { command });
  if (typeof key !== 'string') return;
  if (type === 'knob-press') push('onLoupedeckKnobPress', { key });
  // A delta of -2.7 becomes direction -1 with 2 ticks, and 0.4 still counts as 1 tick. Zero has no
  // direction.
  if (type === 'knob-delta' && isFiniteNumber(delta) && delta !== 0)
    push('onLoupedeckKnobDelta', {
      key,
      direction: delta > 0 ? 1 : -1,
      ticks: Math.max(1, Math.floor(Math.abs(delta))),
      modifiers: modifierKeys.parsePatch(modifiers),
    });
}

function push<Name extends EventName>(event: Name, ...payload: PushedWith<Name>): void {
  for (const page of controlledPages()) sendTo(page, event, ...payload);
}
