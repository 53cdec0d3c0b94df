/**
 * The trash: it takes photos out of the library, and gives them back as they were. A photo is at two paths while it
 * moves, so `settle.ts` notes first which photos are on their way, and settles them after a crash or a pulled disk.
 * What was done with a photo is stored under its path, and must always go along with it.
 */

export { directDelete } from './directDelete.ts';
export { moveToTrash } from './moveToTrash.ts';
export { registerTrashIPC } from './operations.ts';
export { permanentDelete, purgeTrashUnits } from './permanentDelete.ts';
export { restoreFromTrash } from './restoreFromTrash.ts';
export { checkTrashOverflow } from './sizeLimit.ts';
