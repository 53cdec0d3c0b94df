/** The set with further paths; the same when it has them all. */
export function withPaths(set: ReadonlySet<string>, paths: Iterable<string>): ReadonlySet<string> {
  const added = [...paths].filter((path) => !set.has(path));
  return added.length > 0 ? new Set([...set, ...added]) : set;
}

/** The set without some paths; the same when it has none of them. */
export function withoutPaths(set: ReadonlySet<string>, paths: Iterable<string>): ReadonlySet<string> {
  const removed = new Set([...paths].filter((path) => set.has(path)));
  return removed.size > 0 ? new Set([...set].filter((path) => !removed.has(path))) : set;
}
