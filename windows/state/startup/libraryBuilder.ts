import { lazily } from '../../../common/base/lazily.ts';
import { folderOf } from '../../../common/base/paths.ts';
import { fileReader, filesOf } from '../../../common/library/manifestFiles.ts';
import type { FileEntry } from '../../../common/library/mediaFile.ts';
import { isOrdinaryClip } from '../../../common/library/mediaKinds.ts';
import type { FilesPart, PersistedManifest } from '../../../common/library/packedManifest.ts';
import type { AcquisitionStatus } from '../list/index.ts';
import { PathMap } from '../pathMap.ts';
import type { PersistedLibrary } from '../store/fileList.ts';

/** Files of one folder that follow each other in a part. */
interface Run {
  files: readonly FileEntry[];
  part: FilesPart;
  /** The position of the run's first file in the part. */
  start: number;
}

type ReadValue<Value> = (file: FileEntry, part: FilesPart, position: number) => Value | undefined;

/**
 * Puts the library together for the store while its files arrive. To show a hundred thousand files, a window needs
 * little more than their names, so what else is known is read folder by folder, when it is first looked at.
 */
export function createLibraryBuilder() {
  const files: FileEntry[] = [];
  const withStrip = new Set<string>();
  const runs = new Map<string, Run[]>();

  return {
    addPart(part: FilesPart): void {
      for (const filePath of part.withStrip) withStrip.add(filePath);
      for (const run of runsOf(part)) {
        for (const file of run.files) files.push(file);
        const folder = folderOf(run.files[0]?.filePath ?? '');
        runs.set(folder, [...(runs.get(folder) ?? []), run]);
      }
    },
    finish(manifest: PersistedManifest): PersistedLibrary {
      const mapOf = <Value>(read: ReadValue<Value>) => {
        const folders = [...runs].map(
          ([folder, its]) => [folder, lazily(() => readValues(its, read))] as const,
        );
        return new PathMap(new Map(folders));
      };
      const { metadataOf, thumbPathOf } = fileReader(manifest);
      const fileMetadata = mapOf(metadataOf);
      const thumbPaths = mapOf(thumbPathOf);
      return {
        folders: manifest.folders,
        files,
        fileMetadata,
        thumbPaths,
        thumbsPreRotated: mapOf(({ filePath }) => fileMetadata.get(filePath)?.preRotated ?? undefined),
        acquisitionStatuses: mapOf((file) =>
          statusOf(file, thumbPaths.has(file.filePath), withStrip.has(file.filePath)),
        ),
      };
    },
  };
}

function* runsOf(part: FilesPart): Generator<Run> {
  const files = filesOf(part);
  const { directory } = part.columns;
  for (let start = 0, end = 0; start < files.length; start = end) {
    while (end < files.length && directory[end] === directory[start]) end++;
    yield { files: files.slice(start, end), part, start };
  }
}

function readValues<Value>(runs: readonly Run[], read: ReadValue<Value>): Map<string, Value> {
  const values = new Map<string, Value>();
  for (const { files, part, start } of runs)
    files.forEach((file, index) => {
      const value = read(file, part, start + index);
      if (value !== undefined) values.set(file.filePath, value);
    });
  return values;
}

/** Stills and RAW clips have no scrub strip. They are many, and share their statuses. */
const WITHOUT_STRIP = { scrubStatus: 'notApplicable', scrubSourcePath: null } as const;
const SHOWN: AcquisitionStatus = { thumbnailReady: true, ...WITHOUT_STRIP };
const NOT_SHOWN: AcquisitionStatus = { thumbnailReady: false, ...WITHOUT_STRIP };

function statusOf(file: FileEntry, thumbnailReady: boolean, hasStrip: boolean): AcquisitionStatus {
  if (!isOrdinaryClip(file)) return thumbnailReady ? SHOWN : NOT_SHOWN;
  return { thumbnailReady, scrubStatus: hasStrip ? 'ready' : 'missing', scrubSourcePath: file.filePath };
}
