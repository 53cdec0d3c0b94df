/** The trash: it takes photos out of the library, and gives them back as they were. */

export { moveToTrash } from './moveToTrash.ts';
export { registerTrashIPC } from './operations.ts';
export { directDelete, permanentDelete, purgeTrashUnits } from './permanentDelete.ts';
export { restoreFromTrash } from './restoreFromTrash.ts';
export { checkTrashOverflow } from './sizeLimit.ts';
