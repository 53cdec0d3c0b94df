/** Calls a function when its result is first needed. Then releases the function, with all that it refers to. */
export function lazily<Value>(make: () => Value): () => Value {
  let pending: (() => Value) | undefined = make;
  let value: Value;
  return () => {
    if (pending) {
      value = pending();
      pending = undefined;
    }
    return value;
  };
}
