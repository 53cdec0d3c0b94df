import path from 'node:path';
import { sidecarsAmong } from '../../common/sidecars.ts';
import {
  getListedPaths,
  getScrubReadyPaths,
  getThumbnailDir,
  type ListedFiles,
  readFileColumns,
} from '../store/index.ts';

/** The files that windows list: the most of what they load, and the same whatever becomes of their folders. */
export interface Listing {
  files: ListedFiles;
  /** Clips whose scrub strip is stored. */
  withStrip: string[];
  /** Ends with a separator. */
  thumbnailFolder: string;
}

export function readListing(showJpegSidecars: boolean): Listing {
  const thumbnailFolder = getThumbnailDir() + path.sep;
  const hidden = sidecarsAmong(getListedPaths(), showJpegSidecars);
  const isHidden = new Set(hidden);
  return {
    files: readFileColumns(hidden, thumbnailFolder),
    withStrip: getScrubReadyPaths().filter((filePath) => !isHidden.has(filePath)),
    thumbnailFolder,
  };
}
