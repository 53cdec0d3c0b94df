import type { PathMap } from '../pathMap.ts';
import type { FileStore } from './fileStore.ts';

type MapOrSetName = {
  [Name in keyof FileStore]: FileStore[Name] extends PathMap<unknown> | ReadonlySet<string> ? Name : never;
}[keyof FileStore];

/** These are kept by root folders or by stacks, or follow from the others. */
type OtherName =
  'folderOnlineStatus' | 'mediaStackExpandedIds' | 'mediaAutoStackIgnoredKeys' | 'settledRatings';

/** Changes all that the store keeps by the paths of files. */
export function changeFilePaths(
  state: FileStore,
  inMap: <Value>(map: PathMap<Value>) => PathMap<Value>,
  inSet: (paths: ReadonlySet<string>) => ReadonlySet<string>,
): Pick<FileStore, Exclude<MapOrSetName, OtherName>> {
  return {
    fileMetadataMap: inMap(state.fileMetadataMap),
    metadataStatusMap: inMap(state.metadataStatusMap),
    acquisitionStatusMap: inMap(state.acquisitionStatusMap),
    thumbPathMap: inMap(state.thumbPathMap),
    thumbPreRotatedMap: inMap(state.thumbPreRotatedMap),
    fileRatings: inMap(state.fileRatings),
    fileColorLabels: inMap(state.fileColorLabels),
    fileCustomTags: inMap(state.fileCustomTags),
    fileLuts: inMap(state.fileLuts),
    critiquedFilePaths: inSet(state.critiquedFilePaths),
    editedFilePaths: inSet(state.editedFilePaths),
    gpxFilePaths: inSet(state.gpxFilePaths),
    selectedFiles: inSet(state.selectedFiles),
  };
}
