/** The set with further paths; the same when it has them all. */
export function withPaths(set: ReadonlySet<string>, paths: Iterable<string>): ReadonlySet<string> {
  const next = new Set([...set, ...paths]);
  return next.size === set.size ? set : next;
}

/** The set without some paths; the same when it has none of them. */
export function withoutPaths(set: ReadonlySet<string>, paths: Iterable<string>): ReadonlySet<string> {
  const next = new Set(set);
  for (const path of paths) next.delete(path);
  return next.size === set.size ? set : next;
}
