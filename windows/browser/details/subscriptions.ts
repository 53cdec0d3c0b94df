import { useEffect, useState } from 'react';

type Subscribe<Payload extends unknown[]> = (callback: (...payload: Payload) => void) => () => void;

/** Holds what the main process told last. */
export function useSubscriptionState<Value>(subscribe: Subscribe<[Value]>, initialValue: Value): Value {
  const [value, setValue] = useState(initialValue);
  useEffect(() => subscribe((next) => setValue(() => next)), [subscribe]);
  return value;
}

/** Holds what the main process told last, until it tells that this has ended. */
export function useResettableSubscriptionState<Value>(
  subscribeValue: Subscribe<[Value]>,
  subscribeReset: Subscribe<[]>,
): Value | null {
  const [value, setValue] = useState<Value | null>(null);
  useEffect(() => {
    const endings = [subscribeValue((next) => setValue(() => next)), subscribeReset(() => setValue(null))];
    return () => {
      for (const end of endings) end();
    };
  }, [subscribeValue, subscribeReset]);
  return value;
}
