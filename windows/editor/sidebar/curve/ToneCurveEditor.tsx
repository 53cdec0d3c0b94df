/*
 * Draws the tone curve controls: the switch, the channel buttons, the presets, the colour grades
 * and the active channel's plot. It holds no state of its own. The curves and the active channel
 * come in as props, and a change goes out as a complete new `Curves` value through `onChange`, or
 * as a channel through `onChangeActiveChannel`. The button rows share the same `control` props,
 * while the histogram goes to the plot alone.
 */
import { TONE_CURVE_CHANNELS, type ToneCurveChannel } from '../../../../common/edit/toneCurve.ts';
import {
  MASTER_TONE_CURVE_LABELS,
  MASTER_TONE_CURVE_PRESET_IDS,
  MASTER_TONE_CURVE_PRESETS,
  masterToneCurvePresetForPoints,
  TONE_COLOR_PRESETS,
  TONE_CURVE_CHANNEL_UI,
  toneColorPresetForRgbPoints,
} from '../../../../common/edit/toneCurvePresets.ts';
import { useI18n } from '../../../i18n/index.ts';
import { Checkbox, tooltip } from '../../../ui/index.ts';
import type { EditHistogram } from '../../session/editorStore.ts';
import { Choice } from '../Choice.tsx';
import panel from '../panel.module.css';
import { CurvePlot } from './CurvePlot.tsx';
import { CHANNEL_COLORS, channelStyle } from './channelColors.ts';
import { type Curves, isUntouchedCurve, withColorGrade, withCurve, withCurvePreset } from './curveChanges.ts';
import styles from './ToneCurveEditor.module.css';

interface CurveControlProps {
  curves: Curves;
  activeChannel: ToneCurveChannel;
  /**
   * Receives the switch and all the channels together, even when only one of them has changed.
   */
  onChange: (curves: Curves) => void;
  onChangeActiveChannel: (channel: ToneCurveChannel) => void;
}

/** Shapes the master curve and the three colour curves. */
export function ToneCurveEditor({ hist, ...control }: CurveControlProps & { hist: EditHistogram | null }) {
  const { t } = useI18n();
  const { curves, activeChannel, onChange } = control;
  // The plot knows only its own channel, so its points are put back among the others with
  // `withCurve`. The switch then takes the value that the plot passes on, which is on after a
  // drag.
  return (
    <>
      <div className={panel.line}>
        <Checkbox
          label={t('edit.toneCurve.enable')}
          isChecked={curves.toneCurveEnabled}
          onChange={(toneCurveEnabled) => onChange({ ...curves, toneCurveEnabled })}
        />
        <span
          className={styles.channelName}
          data-enabled={curves.toneCurveEnabled}
          style={channelStyle(activeChannel)}
        >
          {TONE_CURVE_CHANNEL_UI[activeChannel].label}
        </span>
      </div>
      <ChannelButtons {...control} />
      <div className={styles.presets}>
        <PresetButtons {...control} />
        <ColorGradeButtons {...control} />
      </div>
      <div>
        <div
          className={styles.strip}
          style={{ background: `linear-gradient(to right, ${CHANNEL_COLORS[activeChannel].gradient})` }}
        />
        <CurvePlot
          channel={activeChannel}
          curve={curves.toneCurveChannels[activeChannel]}
          enabled={curves.toneCurveEnabled}
          hist={hist}
          onChange={(points, enabled) => onChange(withCurve(curves, activeChannel, points, enabled))}
        />
        <div className={styles.scale}>
          <span>0</span>
          <span>255</span>
        </div>
      </div>
    </>
  );
}

function ChannelButtons({ curves, activeChannel, onChangeActiveChannel }: CurveControlProps) {
  // The dot is lit for the active channel and also for each channel whose curve differs from the
  // default, so a shaped channel can be spotted without opening it.
  return (
    <div className={panel.buttons}>
      {TONE_CURVE_CHANNELS.map((channel) => (
        <Choice
          key={channel}
          isChosen={channel === activeChannel}
          style={channelStyle(channel)}
          onClick={() => onChangeActiveChannel(channel)}
          {...tooltip(`Edit ${TONE_CURVE_CHANNEL_UI[channel].label} curve`)}
        >
          <span
            className={styles.dot}
            data-lit={channel === activeChannel || !isUntouchedCurve(curves.toneCurveChannels[channel])}
          />
          {TONE_CURVE_CHANNEL_UI[channel].shortLabel}
        </Choice>
      ))}
    </div>
  );
}

function PresetButtons({ curves, activeChannel, onChange }: CurveControlProps) {
  // Found from the points themselves, as nothing stores which preset was clicked. The mark
  // therefore follows the curve when it is dragged or changed from elsewhere.
  const current = masterToneCurvePresetForPoints(curves.toneCurveChannels[activeChannel]);
  // A colour channel offers only Linear, which serves as its reset. `as const` keeps the literal
  // type, so that either list can index the labels and presets.
  const presets = activeChannel === 'master' ? MASTER_TONE_CURVE_PRESET_IDS : (['linear'] as const);
  // Linear asks for the curves to be off, the other presets for them to be on. `withCurvePreset`
  // has the last word: Linear on red leaves them on while the master curve has a shape.
  return (
    <div className={styles.masterPresets}>
      {presets.map((preset) => (
        <Choice
          key={preset}
          isChosen={preset === current}
          onClick={() =>
            onChange(
              withCurvePreset(curves, activeChannel, MASTER_TONE_CURVE_PRESETS[preset], preset !== 'linear'),
            )
          }
        >
          {MASTER_TONE_CURVE_LABELS[preset]}
        </Choice>
      ))}
    </div>
  );
}

/**
 * `color` only tints the button. The channel that is shown after a click comes from the grade's
 * own `shownChannel`, and the two need not agree.
 */
const GRADES = [
  { grade: 'warm', color: 'red' },
  { grade: 'neutral', color: 'master' },
  { grade: 'cool', color: 'blue' },
] as const;

function ColorGradeButtons({ curves, onChange, onChangeActiveChannel }: CurveControlProps) {
  // Worked out from the present curves, like the preset above, so no grade has to be stored.
  const current = toneColorPresetForRgbPoints(curves.toneCurveChannels);
  return (
    <fieldset className={panel.buttons} aria-label="RGB color grade">
      {GRADES.map(({ grade, color }) => (
        <Choice
          key={grade}
          isChosen={grade === current}
          style={channelStyle(color)}
          onClick={() => {
            // The master curve is carried over and the grade's curves are laid beside it. Neutral
            // switches the curves off only if the master is untouched.
            onChange(withColorGrade(curves, grade));
            // Turns the plot to the channel that the grade names, which may differ from the one
            // being edited.
            onChangeActiveChannel(TONE_COLOR_PRESETS[grade].shownChannel);
          }}
        >
          {TONE_COLOR_PRESETS[grade].label}
        </Choice>
      ))}
    </fieldset>
  );
}
