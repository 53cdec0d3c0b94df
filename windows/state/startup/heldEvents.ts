let held: (() => void)[] | undefined;

/**
 * Has listeners wait for the library. What is reported while that is on its way is newer, and would be lost if it came
 * into the store before it.
 */
export function holdEvents(): void {
  held ??= [];
}

/** Lets the listeners hear, in order, what was reported meanwhile. */
export function releaseEvents(): void {
  const events = held ?? [];
  held = undefined;
  for (const hear of events) hear();
}

export function onceLoaded<Values extends unknown[]>(listener: (...values: Values) => void) {
  return (...values: Values): void => {
    if (held) held.push(() => listener(...values));
    else listener(...values);
  };
}
