/** Finds a value by display path. A `Map` is one. It never changes: what is new stands in a new lookup. */
export interface Lookup<Value> {
  get(path: string): Value | undefined;
  has(path: string): boolean;
  /**
   * Identifies the values of all files in the path's folder: as long as none of them changes, later lookups answer the
   * very same object. Only for a lookup that stores values by folder.
   */
  folderOf?(path: string): unknown;
  /**
   * The paths whose values differ in an earlier lookup. Only for a lookup that finds them without comparing every path.
   */
  changedSince?(earlier: unknown): Iterable<string> | undefined;
}

/** A `Set` of display paths, or any lookup by them. */
export type PathSet = Pick<Lookup<unknown>, 'has'>;
