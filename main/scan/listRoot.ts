import { setImmediate as nextTurn } from 'node:timers/promises';
import { isAtOrUnder } from '../../common/base/paths.ts';
import type { ScanMode } from '../../common/library/scan.ts';
import { KIVOMA_MARKER_FILE_NAME } from '../folders/index.ts';
import {
  clearCachedMetadata,
  clearCachedThumbnailPaths,
  getPathsWithRecords,
  getPersistedFolders,
  getVersionsRead,
  isFormerRoot,
} from '../store/index.ts';
import { type FolderReader, folderReader } from './folderReader.ts';
import { type FoundFile, isSameVersion, type KnownFiles, missedFiles, readKnownFiles } from './knownFiles.ts';
import { listFiles } from './listFiles.ts';
import { getShowJpegSidecars } from './sidecarSetting.ts';
import { walk } from './walk.ts';
import type { Finding } from './walkFolder.ts';

/** What has come of listing some files. */
interface Outcome {
  /** Paths that could not be read or stored. */
  failed: string[];
  /** Whether a file is new or has changed. */
  hasNews: boolean;
  /** New files for which something is stored: they were here before. */
  returned: string[];
  /** Files that have another content than when they were last listed or read. */
  changed: string[];
}

/**
 * Lists what lies in a root, part by part as it is found, and ends early when the user removes the root. Besides,
 * answers the files that are listed there and were not found.
 */
export async function listRoot(root: string, mode: ScanMode): Promise<Outcome & { missed: string[] }> {
  const innerRoots = rootsInside(root);
  const known: KnownFiles = new Map();
  // Read while the walk begins. Should it fail, that shows where it is waited for.
  const reading = readKnownFiles(known, root, root);
  reading.catch(() => {});
  const reader = folderReader(root, known, mode === 'full');
  const walking = walk({
    root,
    except: innerRoots,
    showJpegSidecars: getShowJpegSidecars(),
    markerName: KIVOMA_MARKER_FILE_NAME,
  });

  const parts: Outcome[] = [];
  try {
    for await (const findings of walking) {
      await reading;
      parts.push(await listPart(findings, reader, root));
      if (isFormerRoot(root)) break;
      await nextTurn();
    }
    await reader.allMarked();
  } catch (error) {
    console.error(`[scan] "${root}" could not be scanned to the end:`, error);
    parts.push({ failed: [root], hasNews: false, returned: [], changed: [] });
  }
  return {
    failed: parts.flatMap(({ failed }) => failed),
    hasNews: parts.some(({ hasNews }) => hasNews),
    returned: parts.flatMap(({ returned }) => returned),
    changed: parts.flatMap(({ changed }) => changed),
    missed: missedFiles(known).filter((file) => !innerRoots.some((inner) => isAtOrUnder(file, inner))),
  };
}

/** Their files belong to them, and are found by their own scans. */
function rootsInside(root: string): string[] {
  const roots = getPersistedFolders().map(({ folderPath }) => folderPath);
  return roots.filter((folder) => folder !== root && isAtOrUnder(folder, root));
}

async function listPart(findings: Finding[], reader: FolderReader, root: string): Promise<Outcome> {
  const unreadable: string[] = [];
  const found: FoundFile[] = [];
  for (const finding of findings) {
    if ('unreadable' in finding) unreadable.push(finding.unreadable);
    else if (!isFormerRoot(root)) found.push(...(await reader.filesIn(finding)));
  }
  const { new: newFiles = [], changed: newVersions = [] } = Object.groupBy(found, ({ standing }) => standing);
  const returned = getPathsWithRecords(pathsOf(newFiles));
  const changed = pathsOf([...newVersions, ...withNameOfAnother(newFiles)]);
  // Before they are listed: when this is cut short, the next scan finds them changed once more.
  forgetOldVersions(changed);
  const unlisted = await listFiles(found, root);
  const hasNews = newFiles.length + newVersions.length > 0;
  return { failed: [...unreadable, ...unlisted], hasNews, returned, changed };
}

const pathsOf = (files: readonly FoundFile[]) => files.map(({ filePath }) => filePath);

/** When a photo was deleted and another has got its name, what was made from the first is still there. */
function withNameOfAnother(files: readonly FoundFile[]): FoundFile[] {
  const read = new Map(getVersionsRead(pathsOf(files)).map((version) => [version.filePath, version]));
  return files.filter((file) => {
    const version = read.get(file.filePath);
    return version !== undefined && !isSameVersion(version, file);
  });
}

function forgetOldVersions(filePaths: string[]): void {
  if (filePaths.length === 0) return;
  clearCachedMetadata(filePaths);
  clearCachedThumbnailPaths(filePaths);
}
