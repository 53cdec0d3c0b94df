/** The trash: it takes photos out of the library, and gives them back as they were. */
export { directDelete, permanentDelete, purgeTrashUnits } from './deleteForGood.ts';
export { moveToTrash } from './moveToTrash.ts';
export { registerTrashIPC } from './operations.ts';
export { restoreFromTrash } from './restoreFromTrash.ts';
export { checkTrashOverflow } from './sizeLimit.ts';
