import { useState } from 'react';
import { TextField } from '../../ui/index.ts';

interface SecondsFieldProps {
  label: string;
  min?: number;
  value: number;
  /** Parses any typed text into a valid number of seconds. */
  read: (text: string) => number;
  onChange: (seconds: number) => void;
}

/** Accepts any text during typing, and shows the parsed value afterwards. */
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
