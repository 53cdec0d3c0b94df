import { setImmediate as nextTurn } from 'node:timers/promises';
import { isAtOrUnder } from '../../common/paths.ts';
import { type SeenVersion, sameSourceVersion } from '../../common/sameSourceVersion.ts';
import type { ScanMode } from '../../common/scan.ts';
import {
  ensureManagedFolderForPath,
  followRespelledFile,
  forgetMissingFiles,
  KIVOMA_MARKER_FILE_NAME,
  tellOfMarks,
  watchForGuests,
  withRecords,
} from '../folders/index.ts';
import {
  clearCachedMetadata,
  clearCachedThumbnailPaths,
  getManagedFoldersByPrefix,
  getOrganizeDb,
  getPersistedFolders,
  updateFolderLastScannedAt,
} from '../store/index.ts';
import { tellOfChangedFiles } from './changedFiles.ts';
import {
  compare,
  type FoundFile,
  type KnownFiles,
  missedFiles,
  readKnownFiles,
  respelledFiles,
} from './knownFiles.ts';
import { listFiles } from './listFiles.ts';
import { getShowJpegSidecars } from './sidecarSetting.ts';
import { walk } from './walk.ts';
import type { FoundFiles } from './walkFolder.ts';

/**
 * Brings the listing of a root up to date. A full scan lists every file anew; a delta scan those that are new or have
 * changed, and takes out those that are gone. Answers the paths that could not be read or stored.
 */
export async function scanRoot(root: string, mode: ScanMode): Promise<string[]> {
  const innerRoots = rootsInside(root);
  const noteGuests = watchForGuests(root);
  const known: KnownFiles = new Map();
  const reading = readKnownFiles(known, root, root);
  // Should it fail, that shows where it is waited for.
  reading.catch(() => {});
  const { follow, allMarked } = followerOf(root, known, mode === 'full');
  const failed: string[] = [];
  const changed: string[] = [];
  const returned: string[] = [];
  let hasNews = false;

  const walking = walk({
    root,
    except: innerRoots,
    showJpegSidecars: getShowJpegSidecars(),
    markerName: KIVOMA_MARKER_FILE_NAME,
  });
  try {
    for await (const findings of walking) {
      await reading;
      const files: FoundFile[] = [];
      for (const finding of findings) {
        if ('unreadable' in finding) failed.push(finding.unreadable);
        else files.push(...(await follow(finding)));
      }
      const found = files.filter(({ standing }) => standing === 'new');
      returned.push(...withRecords(found.map(({ filePath }) => filePath)));
      markOutdated(found);
      const newVersions = files
        .filter(({ standing }) => standing === 'changed')
        .map(({ filePath }) => filePath);
      // Before they are listed: when this is cut short, the next scan finds them changed once more.
      forgetOldVersions(newVersions);
      failed.push(...(await listFiles(files, root)));
      changed.push(...newVersions);
      hasNews ||= files.some(({ standing }) => standing !== 'same');
      await nextTurn();
    }
    await allMarked();
  } catch (error) {
    console.error(`[scan] "${root}" could not be scanned to the end:`, error);
    failed.push(root);
  }
  await noteGuests(hasNews);
  await tellOfMarks(returned);
  tellOfChangedFiles(changed);

  if (failed.length > 0) return failed;
  const missed = missedFiles(known).filter((file) => !innerRoots.some((inner) => isAtOrUnder(file, inner)));
  const isComplete = mode === 'full' || missed.length === 0 || (await forgetMissingFiles(root, missed));
  if (isComplete) updateFolderLastScannedAt(root);
  return failed;
}

/** When a photo was deleted and another has got its name, what was made from the first is still there. */
function markOutdated(found: readonly FoundFile[]): void {
  const read = getOrganizeDb()
    .prepare<[string], { filePath: string } & SeenVersion>(`
      SELECT filePath, fileSize AS size, mtime AS mtimeMs FROM cache
      WHERE filePath IN (SELECT value FROM json_each(?))`)
    .all(JSON.stringify(found.map(({ filePath }) => filePath)));
  const versions = new Map(read.map((version) => [version.filePath, version]));
  for (const file of found) {
    const version = versions.get(file.filePath);
    if (version && !sameSourceVersion(version, file.fileSize, file.mtime)) file.standing = 'changed';
  }
}

function tellUnmarked(error: unknown): void {
  console.error('[scan] a folder could not be marked:', error);
}

/** Their files belong to them, and are found by their own scans. */
function rootsInside(root: string): string[] {
  const roots = getPersistedFolders().map(({ folderPath }) => folderPath);
  return roots.filter((folder) => folder !== root && isAtOrUnder(folder, root));
}

function forgetOldVersions(filePaths: string[]): void {
  if (filePaths.length === 0) return;
  clearCachedMetadata(filePaths);
  clearCachedThumbnailPaths(filePaths);
}

/**
 * Finds what is new in a folder, after what is stored for the folder and its files has followed them there. Only
 * folders with news are looked at closely, and those that don't carry their marker yet.
 */
function followerOf(root: string, known: KnownFiles, all: boolean) {
  const marked = new Set(getManagedFoldersByPrefix(root).map(({ folderPath }) => folderPath));
  const followed = new Set<string>();
  const marking: Promise<unknown>[] = [];

  return { follow, allMarked: () => Promise.all(marking) };

  async function follow(found: FoundFiles): Promise<FoundFile[]> {
    const { folder, isMarked } = found;
    const files = compare(known, found, all);
    const hasNews = files.some(({ standing }) => standing !== 'same');
    const isSettled = followed.has(folder) || (isMarked && marked.has(folder) && !hasNews);
    if (!isSettled && found.names.length > 0) {
      followed.add(folder);
      const following = ensureManagedFolderForPath(folder, root);
      // Only a folder that brings its marker along can have moved, or one be in the place of another that had one.
      // All others get one meanwhile.
      if (!isMarked && !marked.has(folder)) marking.push(following.catch(tellUnmarked));
      else if (await following) {
        known.delete(folder);
        await readKnownFiles(known, folder, root);
        return compare(known, found, all);
      }
    }
    if (hasNews) await followRespelled(files, folder);
    return files;
  }

  async function followRespelled(files: FoundFile[], folder: string): Promise<void> {
    for (const { file, oldPath, isSame } of respelledFiles(known, folder, files))
      if ((await followRespelledFile(oldPath, file.filePath, root)) && !isSame) file.standing = 'changed';
  }
}
