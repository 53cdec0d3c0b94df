import { folderOf } from '../base/paths.ts';

/**
 * Values by display path, as many of them travel: for each folder, a JSON text with the rest of each path and its value. A
 * window parses that when it first looks at a file of the folder.
 */
export type PackedPaths = Record<string, string>;

export function packPaths(entries: Iterable<readonly [path: string, value: unknown]>): PackedPaths {
  const folders = new Map<string, [rest: string, value: unknown][]>();
  for (const [path, value] of entries) {
    const folder = folderOf(path);
    const values = folders.get(folder) ?? [];
    if (values.length === 0) folders.set(folder, values);
    values.push([path.slice(folder.length), value]);
  }
  return Object.fromEntries(Array.from(folders, ([folder, values]) => [folder, JSON.stringify(values)]));
}

export const unpackFolder = <Value>(folder: string, json: string): Map<string, Value> =>
  new Map(JSON.parse(json).map(([rest, value]: [string, Value]) => [folder + rest, value]));
