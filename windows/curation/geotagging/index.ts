/**
 * Positions for photos, from the GPX track that the photographer carried. They are stored in the library and never
 * replace a position that the camera recorded, so a photo's full metadata is needed before it is matched.
 */
export { GpxImport } from './GpxImport.tsx';
export { openGpxImport } from './openGpxImport.ts';
