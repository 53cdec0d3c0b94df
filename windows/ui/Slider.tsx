import { type CSSProperties, type KeyboardEvent, useId, useState } from 'react';
import { parseTypedNumber } from '../../common/base/numbers.ts';
import styles from './Slider.module.css';
import { filledSpan, formatSliderValue, nearestValue, type SliderRange } from './sliderValue.ts';

interface SliderProps extends SliderRange {
  label: string;
  value: number;
  /** Where a double click puts it back, and where the coloured part of the track begins. */
  defaultValue: number;
  /** Follows the number, its blank included: `" px"`, `"°"`. */
  unit?: string;
  /** Stands in place of the number, for a value with a meaning of its own. */
  valueText?: string;
  onChange: (value: number) => void;
  disabled?: boolean;
}

/** A value to drag or to type. Its owner may colour it with `--slider-track` and `--slider-fill`. */
export function Slider(props: SliderProps) {
  const { label, value, defaultValue, unit, valueText, onChange, disabled, ...range } = props;
  const text = valueText ?? formatSliderValue(value, range, unit);
  const id = useId();
  const [from, to] = filledSpan(value, defaultValue, range);
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keyboard resets by typing into the value.
    <div
      className={styles.slider}
      data-disabled={disabled}
      onDoubleClick={disabled ? undefined : () => onChange(defaultValue)}
    >
      <label htmlFor={id} className={styles.label}>
        {label}
      </label>
      <SliderNumber {...{ label, value, text, onChange, disabled, range }} />
      <input
        type="range"
        id={id}
        className={styles.track}
        style={{ '--from': from, '--to': to } as CSSProperties}
        {...range}
        value={value}
        aria-valuetext={text}
        onChange={(event) => onChange(event.target.valueAsNumber)}
        disabled={disabled}
      />
    </div>
  );
}

interface SliderNumberProps extends Pick<SliderProps, 'label' | 'value' | 'onChange' | 'disabled'> {
  text: string;
  range: SliderRange;
}

function SliderNumber({ label, value, text, onChange, disabled, range }: SliderNumberProps) {
  const [typed, setTyped] = useState<string>();

  const commitTyped = () => {
    const number = parseTypedNumber(typed ?? '');
    setTyped(undefined);
    if (number !== undefined) onChange(nearestValue(number, range));
  };
  const handleKey = (event: KeyboardEvent<HTMLInputElement>) => {
    if (event.nativeEvent.isComposing) return;
    const steps = { ArrowUp: 1, ArrowDown: -1 }[event.key];
    if (steps) {
      event.preventDefault();
      setTyped(undefined);
      onChange(nearestValue(value + steps * range.step * (event.shiftKey ? 10 : 1), range));
    } else if (event.key === 'Enter') {
      commitTyped();
    } else if (event.key === 'Escape' && typed !== undefined) {
      event.preventDefault();
      setTyped(undefined);
    }
  };

  return (
    <input
      className={styles.number}
      aria-label={label}
      inputMode="decimal"
      value={typed ?? text}
      onChange={(event) => setTyped(event.target.value)}
      onFocus={(event) => event.target.select()}
      onBlur={commitTyped}
      onKeyDown={handleKey}
      onDoubleClick={(event) => event.stopPropagation()}
      disabled={disabled}
    />
  );
}
