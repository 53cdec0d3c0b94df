/** The editor, in which a still is developed. The viewer loads it when it is first opened. */
export { EditMode } from './EditMode.tsx';
export { drawStoredEdit } from './results/derivedPictures.ts';
