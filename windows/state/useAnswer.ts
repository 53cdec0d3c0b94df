import { useCallback, useEffect, useRef, useState } from 'react';
import { inBackground } from './background.ts';

/**
 * A copy of something that the main process holds: `initial` until `load` has answered. It is asked once. What is set
 * before the answer comes is newer, and stays.
 */
export function useAnswer<Value>(
  load: () => Promise<Value>,
  initial: Value,
): [Value, (value: Value) => void] {
  const [value, setValue] = useState(initial);
  const [ask] = useState(() => load);
  const wasSet = useRef(false);
  useEffect(() => {
    inBackground(ask(), (answer) => {
      if (!wasSet.current) setValue(answer);
    });
  }, [ask]);
  const set = useCallback((newer: Value) => {
    wasSet.current = true;
    setValue(newer);
  }, []);
  return [value, set];
}
