import { useState } from 'react';
import { TextField } from '../../ui/index.ts';

interface SecondsFieldProps {
  label: string;
  min?: number;
  value: number;
  /** What a typed text counts as, whatever it is. */
  read: (text: string) => number;
  onChange: (seconds: number) => void;
}

/** Takes any text while it is typed, and then shows what counts. */
export function SecondsField({ label, min, value, read, onChange }: SecondsFieldProps) {
  const [text, setText] = useState(String(value));
  const take = (typed: string) => {
    setText(typed);
    onChange(read(typed));
  };
  return (
    <TextField
      type="number"
      label={label}
      min={min}
      value={text}
      onChange={take}
      onBlur={() => setText(String(value))}
    />
  );
}
