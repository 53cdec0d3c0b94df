/** Positions for photos, from the GPX track that the photographer carried. */
export { GpxImport } from './GpxImport.tsx';
export { openGpxImport } from './openGpxImport.ts';
