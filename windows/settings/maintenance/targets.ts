import type { ScrubTarget } from '../../../bridge/contract/thumbnails.ts';
import { nameOf } from '../../../common/base/paths.ts';
import { isOrdinaryClip } from '../../../common/library/mediaKinds.ts';
import { hasUsableMetadata } from '../../../common/metadata/fileMetadata.ts';
import type { FileStore } from '../../state/index.ts';

type Library = Pick<
  FileStore,
  'files' | 'fileMetadataMap' | 'metadataStatusMap' | 'acquisitionStatusMap' | 'thumbPathMap'
>;

const durationOf = ({ fileMetadataMap }: Library, filePath: string) =>
  fileMetadataMap.get(filePath)?.durationSeconds ?? 0;

/** All clips within reach that can have a scrub strip. The main process skips those that have one. */
export function scrubbableClips(library: Library): ScrubTarget[] {
  return library.files
    .filter((file) => !file.isOffline && isOrdinaryClip(file))
    .map(({ filePath }) => ({ filePath, durationSeconds: durationOf(library, filePath) }))
    .filter(({ durationSeconds }) => durationSeconds > 0);
}

/** What the files within reach lack. `thumbnailFiles` are the names in the cache folder. */
export function missingItems(library: Library, thumbnailFiles: ReadonlySet<string>) {
  const { files, fileMetadataMap, metadataStatusMap, acquisitionStatusMap, thumbPathMap } = library;
  const lacksThumbnail = (path: string) => {
    const thumbPath = thumbPathMap.get(path);
    const isLost = thumbPath !== undefined && !thumbnailFiles.has(nameOf(thumbPath));
    return isLost || acquisitionStatusMap.get(path)?.thumbnailReady === false;
  };
  const paths = files.filter(({ isOffline }) => !isOffline).map(({ filePath }) => filePath);
  return {
    metadata: paths.filter(
      (path) => !hasUsableMetadata(fileMetadataMap.get(path)) && metadataStatusMap.get(path) !== 'pending',
    ),
    thumbnails: paths.filter(lacksThumbnail),
    scrub: paths.flatMap((path) => missingStrip(library, path)),
  };
}

function missingStrip(library: Library, ownerFilePath: string): ScrubTarget[] {
  const status = library.acquisitionStatusMap.get(ownerFilePath);
  const durationSeconds = durationOf(library, ownerFilePath);
  if (status?.scrubStatus !== 'missing' || !status.scrubSourcePath || durationSeconds <= 0) return [];
  return [{ filePath: status.scrubSourcePath, ownerFilePath, durationSeconds }];
}
