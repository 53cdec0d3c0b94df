import { lazily } from '../../common/base/lazily.ts';
import { folderOf } from '../../common/base/paths.ts';
import { type PackedPaths, unpackFolder } from '../../common/library/packedPaths.ts';

/** The values of the files in one folder, which may be made only when they are first looked at. */
type Folder<Value> = () => ReadonlyMap<string, Value>;

/**
 * Values by display path. It never changes: `with` and `without` answer a new map, or the same when nothing differs.
 * Only the folders that a change touches are copied, so that a few new values cost little in a large library.
 */
export class PathMap<Value> {
  readonly #folders: ReadonlyMap<string, Folder<Value>>;

  constructor(folders: ReadonlyMap<string, Folder<Value>> = new Map()) {
    this.#folders = folders;
  }

  static of<Value>(entries: Iterable<readonly [path: string, value: Value]>): PathMap<Value> {
    return new PathMap<Value>().with(entries);
  }

  static unpacked<Value>(packed: PackedPaths): PathMap<Value> {
    const folders = Object.entries(packed).map(
      ([folder, json]) => [folder, lazily(() => unpackFolder<Value>(folder, json))] as const,
    );
    return new PathMap(new Map(folders));
  }

  get size(): number {
    let size = 0;
    for (const folder of this.#folders.values()) size += folder().size;
    return size;
  }

  get(path: string): Value | undefined {
    return this.#folders.get(folderOf(path))?.().get(path);
  }

  has(path: string): boolean {
    return this.#folders.get(folderOf(path))?.().has(path) ?? false;
  }

  /** A token that keeps its identity until a value in the folder of this path changes. */
  folderOf(path: string): unknown {
    return this.#folders.get(folderOf(path));
  }

  /** Finds the paths whose values differ in another map; undefined when that is no `PathMap`. */
  changedSince(earlier: unknown): IteratorObject<string> | undefined {
    if (!(earlier instanceof PathMap)) return undefined;
    const names = new Set([...this.#folders.keys(), ...earlier.#folders.keys()]);
    return names
      .values()
      .flatMap((name) => changedPaths(this.#folders.get(name), earlier.#folders.get(name)));
  }

  *[Symbol.iterator](): Generator<[path: string, value: Value]> {
    for (const folder of this.#folders.values()) yield* folder();
  }

  with(entries: Iterable<readonly [path: string, value: Value]>): PathMap<Value> {
    const written = new Map<string, Map<string, Value>>();
    for (const [path, value] of entries) {
      const name = folderOf(path);
      const folder = written.get(name) ?? this.#folders.get(name)?.();
      if (folder?.has(path) && Object.is(folder.get(path), value)) continue;
      this.#folderToWrite(name, written).set(path, value);
    }
    return this.#withFolders(written);
  }

  without(paths: Iterable<string>): PathMap<Value> {
    const written = new Map<string, Map<string, Value>>();
    for (const path of paths) if (this.has(path)) this.#folderToWrite(folderOf(path), written).delete(path);
    return this.#withFolders(written);
  }

  /** The map after files have moved. A value that moves replaces one at its new path, and is adapted by `change`. */
  moved(newPathOf: (path: string) => string, change = (value: Value) => value): PathMap<Value> {
    const leaves = ([path]: readonly [path: string, value: Value]) => newPathOf(path) !== path;
    if (!this[Symbol.iterator]().some(leaves)) return this;
    const stay = new Map<string, Folder<Value>>();
    for (const [name, folder] of this.#folders) {
      const staying = new Map([...folder()].filter((entry) => !leaves(entry)));
      if (staying.size > 0) stay.set(name, staying.size === folder().size ? folder : () => staying);
    }
    const moving = this[Symbol.iterator]().filter(leaves);
    return new PathMap(stay).with(moving.map(([path, value]) => [newPathOf(path), change(value)]));
  }

  #folderToWrite(name: string, written: Map<string, Map<string, Value>>): Map<string, Value> {
    const folder = written.get(name) ?? new Map(this.#folders.get(name)?.());
    written.set(name, folder);
    return folder;
  }

  #withFolders(written: ReadonlyMap<string, ReadonlyMap<string, Value>>): PathMap<Value> {
    if (written.size === 0) return this;
    const folders = new Map(this.#folders);
    for (const [name, values] of written) folders.set(name, () => values);
    return new PathMap(folders);
  }
}

function changedPaths(now: Folder<unknown> | undefined, before: Folder<unknown> | undefined): string[] {
  if (now === before) return [];
  const [values, earlier] = [now?.(), before?.()];
  const paths = new Set([...(values?.keys() ?? []), ...(earlier?.keys() ?? [])]);
  return [...paths].filter((path) => values?.get(path) !== earlier?.get(path));
}
