import type { CSSProperties } from 'react';
import type { ToneCurveChannel } from '../../../../common/edit/toneCurve.ts';
import { TONE_CURVE_CHANNEL_UI } from '../../../../common/edit/toneCurvePresets.ts';

/** The plot is dark in both themes; `onLight` is for the buttons around it in the light one. */
export const CHANNEL_COLORS = {
  master: {
    disabledStroke: 'rgba(212, 212, 216, 0.55)',
    histFill: 'rgba(255, 255, 255, 0.18)',
    onLight: '#1b1b1d',
    gradient: '#000000, #71717a, #ffffff',
  },
  red: {
    disabledStroke: 'rgba(248, 113, 113, 0.48)',
    histFill: 'rgba(248, 113, 113, 0.24)',
    onLight: '#b91c1c',
    gradient: '#0a0505, #7f1d1d, #f87171, #fef2f2',
  },
  green: {
    disabledStroke: 'rgba(74, 222, 128, 0.48)',
    histFill: 'rgba(74, 222, 128, 0.22)',
    onLight: '#166534',
    gradient: '#050a06, #14532d, #4ade80, #f0fdf4',
  },
  blue: {
    disabledStroke: 'rgba(96, 165, 250, 0.5)',
    histFill: 'rgba(96, 165, 250, 0.24)',
    onLight: '#1d4ed8',
    gradient: '#05060a, #1e3a8a, #60a5fa, #eff6ff',
  },
} as const;

/** Gives an element, and a chosen button above all, the colour of a channel. */
export function channelStyle(channel: ToneCurveChannel): CSSProperties & Record<'--choice-color', string> {
  return {
    '--choice-color': `light-dark(${CHANNEL_COLORS[channel].onLight}, ${TONE_CURVE_CHANNEL_UI[channel].stroke})`,
  };
}
