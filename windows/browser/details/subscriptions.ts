import { useEffect, useState } from 'react';
import { combineDisposers } from '../../../common/base/combineDisposers.ts';

type Subscribe<Payload extends unknown[]> = (callback: (...payload: Payload) => void) => () => void;

/** The latest value of an event from the main process. */
export function useSubscriptionState<Value>(subscribe: Subscribe<[Value]>, initialValue: Value): Value {
  const [value, setValue] = useState(initialValue);
  useEffect(() => subscribe((next) => setValue(() => next)), [subscribe]);
  return value;
}

/** The latest value of an event from the main process, until a second event resets it. */
export function useResettableSubscriptionState<Value>(
  subscribeValue: Subscribe<[Value]>,
  subscribeReset: Subscribe<[]>,
): Value | null {
  const [value, setValue] = useState<Value | null>(null);
  useEffect(() => {
    return combineDisposers([
      subscribeValue((next) => setValue(() => next)),
      subscribeReset(() => setValue(null)),
    ]);
  }, [subscribeValue, subscribeReset]);
  return value;
}
