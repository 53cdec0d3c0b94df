/** What a controller's knobs do when they are turned and pressed. */
import { CROP_AZ_KEYS, type SliderKey } from '../../../common/edit/editParams.ts';
import {
  clampToneCurveValue,
  isPointForm,
  TONE_CURVE_CHANNELS,
  type ToneCurveChannel,
  type ToneCurvePoints,
} from '../../../common/edit/toneCurve.ts';
import type { CommandInput } from '../../commands/index.ts';
import { toggleCrop } from '../commands/cropTool.ts';
import { focusSlider, resetSlider, withSliderNudged } from '../commands/sliders.ts';
import { showEditHud } from '../session/actions.ts';
import { useEditor } from '../session/editorStore.ts';
import { channelName, showCurveChange } from '../sidebar/curve/applyPresets.ts';
import { withCurve } from '../sidebar/curve/curveChanges.ts';
import { dragCrop } from '../view/cropDrag.ts';
import { commitInNextFrame } from './turns.ts';

const CROP_HUD_MS = 800;

interface Steps {
  plain: number;
  withShift: number;
  withAlt: number;
}

/** In fractions of the picture. */
const CROP_STEPS: Steps = { plain: 0.005, withShift: 0.02, withAlt: 0.001 };
/** Of the 255 levels. */
const CURVE_STEPS: Steps = { plain: 4, withShift: 12, withAlt: 1 };

function distanceOf({ delta, modifiers }: CommandInput, { plain, withShift, withAlt }: Steps): number {
  if (modifiers.shiftKey) return delta * withShift;
  return delta * (modifiers.altKey ? withAlt : plain);
}

/** Unlike the wheel over the picture, a knob opens the crop tool only for the crop's size, which needs the tool. */
export function applyKnobDelta(key: SliderKey, { delta, modifiers }: CommandInput): void {
  if (key === 'cropSize') openCropToolAt(key);
  else focusSlider(key);
  commitInNextFrame((edit) => withSliderNudged(edit, key, delta, modifiers));
}

export function applyKnobReset(key: SliderKey): void {
  if (CROP_AZ_KEYS.includes(key)) openCropToolAt(key);
  else focusSlider(key);
  resetSlider(key);
}

export function openCropToolAt(key: SliderKey): void {
  if (!useEditor.getState().cropEnabled) toggleCrop(true);
  focusSlider(key);
}

export function applyCropMove(axis: 'x' | 'y', input: CommandInput): void {
  openCropToolAt('cropSize');
  const moved = { x: 0, y: 0, [axis]: distanceOf(input, CROP_STEPS) };
  commitInNextFrame((edit) => ({ ...edit, cropRect: dragCrop(edit.cropRect, 'move', moved, null).cropRect }));
  showEditHud((t) => t(axis === 'x' ? 'edit.hud.cropX' : 'edit.hud.cropY'), null, CROP_HUD_MS);
}

export function applyToneCurvePointDelta(index: number, input: CommandInput): void {
  const channel = useEditor.getState().toneCurveActiveChannel;
  commitInNextFrame((edit) => {
    const points = withPointRaised(edit.toneCurveChannels[channel], index, distanceOf(input, CURVE_STEPS));
    return { ...edit, ...withCurve(edit, channel, points, true) };
  });
  showCurveChange(channel, (t) =>
    t('edit.hud.curvePoint', { channel: channelName(channel, t), index: index + 1 }),
  );
}

/** `index` counts the points between the black and the white end. The curve keeps its form. */
function withPointRaised(curve: ToneCurvePoints, index: number, change: number): ToneCurvePoints {
  // In the point form, the mark and the black end come first, then x and y of each point.
  const place = isPointForm(curve) ? 4 + 2 * index : index;
  const output = curve[place];
  const isWhiteEnd = isPointForm(curve) && place === curve.length - 1;
  return output === undefined || isWhiteEnd ? curve : curve.with(place, clampToneCurveValue(output + change));
}

export function applyToneCurveChannelDelta(delta: number): void {
  const index = TONE_CURVE_CHANNELS.indexOf(useEditor.getState().toneCurveActiveChannel);
  showChannel(TONE_CURVE_CHANNELS.at((index + delta) % TONE_CURVE_CHANNELS.length) ?? 'master');
}

export const resetToneCurveChannelToMaster = () => showChannel('master');

function showChannel(channel: ToneCurveChannel): void {
  showCurveChange(channel, (t) => t('edit.hud.curveChannel', { channel: channelName(channel, t) }));
}
