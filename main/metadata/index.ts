/** Reads the metadata of files, and stores it. */
export { type LensMetadataProbe, readLensMetadataViaExiftool } from './exiftool/lensProbe.ts';
export { registerExiftoolExtIPC } from './exiftool/operations.ts';
export { getExiftoolPath } from './exiftool/readTags.ts';
export { rewriteWithExiftool } from './exiftool/rewriteFile.ts';
export { type ChooseFile, registerGpxIPC } from './gpx/operations.ts';
export { loadMetadataBatchFromMain } from './loadMetadataBatch.ts';
export { loadSingleMetadata } from './loadSingleMetadata.ts';
export { type ChooseTarget, registerMetadataIPC } from './operations.ts';
export { readStillMetadata } from './stills/index.ts';
export { parseNikonCameraInfo } from './videos/nikonCameraInfo.ts';
export { parseMetadata } from './videos/parseMetadata.ts';
export { probeFile } from './videos/probeFile.ts';
export { resolveVideoCreationTime } from './videos/resolveVideoCreationTime.ts';
