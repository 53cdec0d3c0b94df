/** Curve presets as a controller or the phone applies them: the editor shows what has happened. */
import type { ToneCurveChannel, ToneCurvePoints } from '../../../../common/edit/toneCurve.ts';
import { TONE_COLOR_PRESETS, type ToneColorPreset } from '../../../../common/edit/toneCurvePresets.ts';
import type { Translate } from '../../../i18n/index.ts';
import { showDrum, showEditHud } from '../../session/actions.ts';
import { type Cause, commit } from '../../session/commit.ts';
import { useEditor } from '../../session/editorStore.ts';
import { revealSection } from '../../session/sections.ts';
import { isDevelopedAsHlg } from '../../session/selectors.ts';
import { type Curves, withColorGrade, withCurvePreset } from './curveChanges.ts';

const HUD_MS = 900;

interface CurvePreset {
  points: ToneCurvePoints;
  label: string;
  /**
   * A request rather than the outcome: with false, the curves still stay on if another channel has
   * a shape.
   */
  enabled: boolean;
  /** If missing, the channel that the curve editor shows. */
  channel?: ToneCurveChannel;
}

export function applyToneCurvePreset(preset: CurvePreset, cause: Cause = 'action'): void {
  // Read at the time of the call, since this runs outside any component.
  const { edit, toneCurveActiveChannel } = useEditor.getState();
  const { points, label, enabled, channel = toneCurveActiveChannel } = preset;
  // Passed on as a function, so the wording is made only when a translator is supplied.
  const text = (t: Translate) =>
    t('edit.hud.curvePreset', { channel: channelName(channel, t), preset: label });
  applyAndShow(withCurvePreset(edit, channel, points, enabled), channel, text, cause);
}

export function applyToneCurveRgbPreset(grade: ToneColorPreset, cause: Cause = 'action'): void {
  // The grade's label is shown as it is, without translation or a channel name.
  const { label, shownChannel } = TONE_COLOR_PRESETS[grade];
  applyAndShow(withColorGrade(useEditor.getState().edit, grade), shownChannel, () => label, cause);
}

function applyAndShow(
  curves: Curves,
  channel: ToneCurveChannel,
  text: (t: Translate) => string,
  cause: Cause,
): void {
  // For a still developed as HLG nothing is committed, and neither the section nor the message
  // appears.
  if (isDevelopedAsHlg(useEditor.getState())) return;
  // Committed before anything is shown, so the editor comes into view with the new curve.
  commit(curves, cause);
  showCurveChange(channel, text);
}

/**
 * Only the master has a translated name; 'red' becomes "RED".
 */
export const channelName = (channel: ToneCurveChannel, t: Translate) =>
  channel === 'master' ? t('edit.hud.channel.master') : channel.toUpperCase();

/** Brings the channel's curve into view, and says over the picture what has happened. */
export function showCurveChange(channel: ToneCurveChannel, text: (t: Translate) => string): void {
  // The channel is set before the section is revealed, so that it opens on the curve that was
  // changed.
  useEditor.setState({ toneCurveActiveChannel: channel });
  revealSection('toneCurve');
  showEditHud(text, null, HUD_MS);
  showDrum();
}
