/**
 * Reads the metadata of stills and clips, and stores them in the library. Stills are read by our own code, clips
 * through ffprobe; exiftool, where the user has it, adds what only it can read. Whoever reads more from files raises
 * `READER_VERSIONS`, or stored records stay as they are: `readOutdated.ts` then renews them all.
 */
export { type LensMetadataProbe, readLensMetadataViaExiftool } from './exiftool/lensProbe.ts';
export { registerExiftoolExtIPC } from './exiftool/operations.ts';
export { getExiftoolPath } from './exiftool/readTags.ts';
export { rewriteWithExiftool } from './exiftool/rewriteFile.ts';
export { type ChooseFile, registerGpxIPC } from './gpx/operations.ts';
export { loadMetadataBatchFromMain } from './loadMetadataBatch.ts';
export { loadSingleMetadata } from './loadSingleMetadata.ts';
export { type ChooseTarget, registerMetadataIPC } from './operations.ts';
export { readStillMetadata } from './stills/index.ts';
export { probeFile } from './videos/probeFile.ts';
export { readVideoMetadata } from './videos/readVideoMetadata.ts';
