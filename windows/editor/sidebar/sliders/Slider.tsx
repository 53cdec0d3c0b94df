import { type MouseEvent, useEffect, useRef } from 'react';
import type { SliderDef } from '../../../../common/edit/editParams.ts';
import { useI18n } from '../../../i18n/index.ts';
import { filledSpan, tooltip } from '../../../ui/index.ts';
import styles from './Slider.module.css';
import { sliderFillColorForKey, sliderTrackGradientForKey, sliderValueText } from './sliderLook.ts';

interface SliderProps {
  def: SliderDef;
  value: number;
  /** Whether keys and the wheel over the picture move this slider. */
  focused: boolean;
  onFocus: () => void;
  onChange: (value: number) => void;
}

const percent = (fraction: number) => `${fraction * 100}%`;

/** The row of one adjustment. The sidebar routes the wheel over its value by `data-wheel-slider`. */
export function Slider({ def, value, focused, onFocus, onChange }: SliderProps) {
  const { t } = useI18n();
  const row = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // A row that the pointer is working on must not move away under it.
    if (focused && !row.current?.matches(':hover')) row.current?.scrollIntoView({ block: 'nearest' });
  }, [focused]);

  const reset = (event: MouseEvent) => {
    event.preventDefault();
    event.stopPropagation();
    onChange(def.default);
  };
  const text = sliderValueText(def.key, value);

  return (
    // biome-ignore lint/a11y: the editor's own keys choose, move and reset sliders.
    <div
      ref={row}
      className={styles.row}
      data-slider={def.key}
      data-focused={focused}
      data-edited={value !== def.default}
      onClick={onFocus}
      onDoubleClick={reset}
      {...tooltip(t('edit.slider.instructions'))}
    >
      <span className={styles.label}>{t(def.label)}</span>
      {/* No tooltip over the track: it would cover the next row between any two drags. */}
      <div className={styles.control} {...tooltip('')}>
        <Track def={def} value={value} />
        <input
          type="range"
          tabIndex={-1}
          aria-label={t(def.label)}
          aria-valuetext={text}
          min={def.min}
          max={def.max}
          step={def.step}
          value={value}
          onPointerDown={onFocus}
          onChange={(event) => onChange(event.target.valueAsNumber)}
        />
      </div>
      <div className={styles.wheelZone} data-wheel-slider={def.key} {...tooltip(t('edit.slider.wheelZone'))}>
        <span className={styles.value}>{text}</span>
        <span className={styles.wheel}>{t('edit.slider.wheel')}</span>
      </div>
    </div>
  );
}

function Track({ def, value }: Pick<SliderProps, 'def' | 'value'>) {
  const [from, to] = filledSpan(value, def.default, def);
  const [rest] = filledSpan(def.default, def.default, def);
  const fill = { left: percent(from), width: percent(to - from), background: sliderFillColorForKey(def.key) };
  return (
    <div className={styles.track}>
      <div className={styles.ground} style={{ background: sliderTrackGradientForKey(def.key) }} />
      <div className={styles.fill} style={fill} />
      <div className={styles.restMark} style={{ left: percent(rest) }} />
    </div>
  );
}
