/*
 * Declares what passes between a window and a Loupedeck controller: notices of the mode, the edit
 * state and a slider going out, and events for knobs and commands coming in. The two shaped
 * notices wrap their bare value in an object, so `loupedeckSetEditActive(true)` sends `{ active:
 * true }`.
 */
import { event, notice, request, shapedNotice } from './kinds.ts';

export interface LoupedeckSliderState {
  key: string;
  value: number;
  label: string;
  formatted: string;
  valueIsKelvin: boolean;
}

/**
 * `ticks` has no sign of its own: three ticks with direction -1 are a turn of -3.
 */
export interface LoupedeckKnobDelta {
  key: string;
  direction: 1 | -1;
  /** At least 1. */
  ticks: number;
  modifiers: { shiftKey?: boolean; altKey?: boolean; metaKey?: boolean };
}

export const controller = {
  loupedeckNotifyMode: shapedNotice<[mode: string], [message: { mode: string }]>(
    'loupedeck:notify-mode',
    (mode) => [{ mode }],
  ),
  loupedeckSetEditActive: shapedNotice<[active: boolean], [message: { active: boolean }]>(
    'loupedeck:set-edit-active',
    (active) => [{ active }],
  ),
  loupedeckNotifySlider: notice<[slider: LoupedeckSliderState]>('loupedeck:notify-slider'),
  loupedeckGetPort: request<[], number | null>('loupedeck:get-port'),

  onLoupedeckKnobDelta: event<LoupedeckKnobDelta>('loupedeck:knob-delta'),
  onLoupedeckKnobPress: event<{ key: string }>('loupedeck:knob-press'),
  onLoupedeckCommand: event<{ command: string }>('loupedeck:command'),
};
