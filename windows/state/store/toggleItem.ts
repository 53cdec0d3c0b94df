/** The list without the value, or with it at the end when it was missing. */
export function toggleItem<Value>(list: readonly Value[], value: Value): Value[] {
  return list.includes(value) ? list.filter((item) => item !== value) : [...list, value];
}
