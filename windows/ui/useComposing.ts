import { type ChangeEvent, type CompositionEvent, useState } from 'react';

/**
 * For a box whose owner takes characters out of what is typed. Japanese, Chinese and Korean are composed of several
 * keystrokes, and a change on the way would break that off: the owner gets such a text when it is whole.
 */
export function useComposing(value: string, onChange: (text: string) => void) {
  const [composed, setComposed] = useState<string>();
  return {
    value: composed ?? value,
    onChange: ({ target }: ChangeEvent<HTMLInputElement>) =>
      composed === undefined ? onChange(target.value) : setComposed(target.value),
    onCompositionStart: ({ currentTarget }: CompositionEvent<HTMLInputElement>) =>
      setComposed(currentTarget.value),
    onCompositionEnd({ currentTarget }: CompositionEvent<HTMLInputElement>) {
      setComposed(undefined);
      onChange(currentTarget.value);
    },
  };
}
