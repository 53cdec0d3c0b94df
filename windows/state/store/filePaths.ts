import type { PathMap } from '../pathMap.ts';
import type { FileStore } from './fileStore.ts';

/** Changes all that the store keeps by the paths of files. */
export function changeFilePaths(
  state: FileStore,
  inMap: <Value>(map: PathMap<Value>) => PathMap<Value>,
  inSet: (paths: ReadonlySet<string>) => ReadonlySet<string>,
) {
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
