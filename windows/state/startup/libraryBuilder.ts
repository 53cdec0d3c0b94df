import { folderOf } from '../../../common/base/paths.ts';
import { fillGaps, type ManifestFile, readFiles } from '../../../common/library/manifestFiles.ts';
import type { FileEntry } from '../../../common/library/mediaFile.ts';
import { isOrdinaryClip } from '../../../common/library/mediaKinds.ts';
import type { FilesPart, PersistedManifest } from '../../../common/library/packedManifest.ts';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import type { AcquisitionStatus } from '../list/index.ts';
import { PathMap } from '../pathMap.ts';
import type { PersistedLibrary } from '../store/fileList.ts';

/** What is known of the files of one folder, by their paths. */
interface Folder {
  metadata: Map<string, FileMetadata>;
  thumbPaths: Map<string, string>;
  thumbsPreRotated: Map<string, boolean>;
  statuses: Map<string, AcquisitionStatus>;
}

/** Puts the library together for the store while its files arrive, which come folder by folder. */
export function createLibraryBuilder() {
  const files: FileEntry[] = [];
  const incomplete: ManifestFile[] = [];
  const withStrip = new Set<string>();
  const folders = new Map<string, Folder>();
  let name: string | undefined;
  let folder = emptyFolder();

  const addFile = ({ file, thumbPath, metadata }: ManifestFile) => {
    const { filePath } = file;
    const next = folderOf(filePath);
    if (next !== name) {
      name = next;
      folder = folders.get(name) ?? emptyFolder();
      folders.set(name, folder);
    }
    if (metadata) folder.metadata.set(filePath, metadata);
    if (thumbPath) folder.thumbPaths.set(filePath, thumbPath);
    if (typeof metadata?.preRotated === 'boolean') folder.thumbsPreRotated.set(filePath, metadata.preRotated);
    folder.statuses.set(filePath, statusOf(file, Boolean(thumbPath), withStrip.has(filePath)));
  };
  const mapOf = <Name extends keyof Folder>(what: Name) =>
    new Map([...folders].map(([path, known]) => [path, known[what]]));

  return {
    addPart(part: FilesPart): void {
      for (const filePath of part.withStrip) withStrip.add(filePath);
      for (const found of readFiles(part)) {
        files.push(found.file);
        if (found.thumbPath && found.metadata) addFile(found);
        else incomplete.push(found);
      }
    },
    finish(manifest: PersistedManifest): PersistedLibrary {
      for (const completed of fillGaps(incomplete, manifest)) addFile(completed);
      return {
        folders: manifest.folders,
        files,
        fileMetadata: new PathMap(mapOf('metadata')),
        thumbPaths: new PathMap(mapOf('thumbPaths')),
        thumbsPreRotated: new PathMap(mapOf('thumbsPreRotated')),
        acquisitionStatuses: new PathMap(mapOf('statuses')),
      };
    },
  };
}

const emptyFolder = (): Folder => ({
  metadata: new Map(),
  thumbPaths: new Map(),
  thumbsPreRotated: new Map(),
  statuses: new Map(),
});

/** Stills and RAW clips have no scrub strip. They are many, and share their statuses. */
const WITHOUT_STRIP = { scrubStatus: 'notApplicable', scrubSourcePath: null } as const;
const SHOWN: AcquisitionStatus = { thumbnailReady: true, ...WITHOUT_STRIP };
const NOT_SHOWN: AcquisitionStatus = { thumbnailReady: false, ...WITHOUT_STRIP };

function statusOf(file: FileEntry, thumbnailReady: boolean, hasStrip: boolean): AcquisitionStatus {
  if (!isOrdinaryClip(file)) return thumbnailReady ? SHOWN : NOT_SHOWN;
  return { thumbnailReady, scrubStatus: hasStrip ? 'ready' : 'missing', scrubSourcePath: file.filePath };
}
