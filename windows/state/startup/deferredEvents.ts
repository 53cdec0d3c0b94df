let deferred: (() => void)[] | undefined;

/** Queues events while the library loads. They are newer than the loaded data, which would overwrite them. */
export function deferEvents(): void {
  deferred ??= [];
}

/** Delivers the queued events in order, and stops queueing. */
export function replayDeferredEvents(): void {
  const events = deferred ?? [];
  deferred = undefined;
  for (const deliver of events) deliver();
}

export function afterHydration<Values extends unknown[]>(listener: (...values: Values) => void) {
  return (...values: Values): void => {
    if (deferred) deferred.push(() => listener(...values));
    else listener(...values);
  };
}
