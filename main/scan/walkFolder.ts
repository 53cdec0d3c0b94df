import { type Dirent, existsSync, lstatSync, readdirSync } from 'node:fs';
import { chunk } from 'es-toolkit';
import { hasErrorCode } from '../../common/base/errors.ts';
import { extensionOf, mediaKindOf } from '../../common/library/mediaKinds.ts';
import { isPackage } from '../../common/library/packages.ts';
import { findSidecars } from '../../common/library/sidecars.ts';
import { isKeptByPrograms, isSystemFolder } from '../../common/library/systemFolders.ts';
import { withTrailingSeparator } from '../withTrailingSeparator.ts';

export interface WalkTask {
  root: string;
  /** Folders to leave out. */
  except: readonly string[];
  showJpegSidecars: boolean;
  markerName: string;
}

/** Some of the media files that lie directly in a folder. */
export interface FoundFiles {
  folder: string;
  /** Whether the folder carries a marker by which it is known again. An empty file, left by a power cut, is none. */
  isMarked: boolean;
  names: string[];
  sizes: number[];
  mtimes: number[];
}

/** What could not be read: a file, or a folder with all below it. */
interface Unreadable {
  unreadable: string;
  /** Whether the system forbids this user to look there. */
  isRefused?: boolean;
}

export type WalkResult = FoundFiles | Unreadable;

/** Files per report. On a slow share, reading their sizes and times takes half a second. */
const CHUNK_SIZE = 100;

/** Walks through a folder and all below it, one call after the other: many at a time are no faster. */
export function walkFolder(
  { root, except, showJpegSidecars, markerName }: WalkTask,
  report: (result: WalkResult) => void,
): void {
  const waiting = [root];
  for (let folder = waiting.pop(); folder !== undefined; folder = waiting.pop()) {
    const directory = withTrailingSeparator(folder);
    attempt(folder, () => {
      const entries = readdirSync(directory, { withFileTypes: true });
      const folders = entries.filter(
        (entry) => isWanted(entry) && !isPackage(entry.name) && isA('isDirectory', entry, directory),
      );
      const paths = folders
        .map(({ name }) => directory + name)
        .filter((each) => !except.includes(each) && !isKeptByPrograms(each, root));
      waiting.push(...paths.sort().reverse());
      reportFiles(folder, entries);
    });
  }

  function reportFiles(folder: string, entries: Dirent[]): void {
    const directory = withTrailingSeparator(folder);
    const media = entries.filter(
      (entry) => mediaKindOf(extensionOf(entry.name)) && isWanted(entry) && isA('isFile', entry, directory),
    );
    if (media.length === 0) return;
    const names = media.map(({ name }) => name).sort();
    const hasMarker = entries.some(({ name }) => name === markerName);
    const isMarked = hasMarker && lstatSync(directory + markerName, { throwIfNoEntry: false })?.size !== 0;
    const hidden = findSidecars(names, showJpegSidecars);
    const shown = names.filter((name) => !hidden.has(name));
    for (const batch of chunk(shown, CHUNK_SIZE)) {
      const found: FoundFiles = {
        folder,
        isMarked,
        names: [],
        sizes: [],
        mtimes: [],
      };
      for (const name of batch)
        attempt(directory + name, () => {
          const { size, mtimeMs } = lstatSync(directory + name);
          found.names.push(name);
          found.sizes.push(size);
          found.mtimes.push(mtimeMs);
        });
      report(found);
    }
  }

  /** What is deleted meanwhile is no failure. But when a disk is ejected, everything on it looks deleted. */
  function attempt(target: string, read: () => void): void {
    try {
      read();
    } catch (error) {
      if (!(error instanceof Error && 'code' in error)) throw error;
      const isRefused = hasErrorCode(error, 'EACCES', 'EPERM');
      if (error.code !== 'ENOENT' || !existsSync(root)) report({ unreadable: target, isRefused });
    }
  }
}

function isWanted({ name }: Dirent): boolean {
  return !name.startsWith('.') && !isSystemFolder(name);
}

/** Links are not followed. On Windows, a file or folder that a cloud service keeps looks like a link at first. */
function isA(kind: 'isDirectory' | 'isFile', entry: Dirent, directory: string): boolean {
  if (!entry.isSymbolicLink()) return entry[kind]();
  return lstatSync(directory + entry.name, { throwIfNoEntry: false })?.[kind]() ?? false;
}
