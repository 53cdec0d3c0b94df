/** Finds a value by display path. A `Map` is one. It never changes: what is new stands in a new lookup. */
export interface Lookup<Value> {
  get(path: string): Value | undefined;
  has(path: string): boolean;
  /**
   * The values of all files that lie in the same folder as the path, for a lookup that holds them together: the very
   * same from one lookup to the next while none of them has changed.
   */
  folderOf?(path: string): unknown;
  /** The paths whose values differ in an earlier lookup, for one that can find them without looking at all. */
  changedSince?(earlier: unknown): string[] | undefined;
}

/** A `Set` of display paths, or any lookup by them. */
export type PathSet = Pick<Lookup<unknown>, 'has'>;
