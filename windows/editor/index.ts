/**
 * The editor, in which a still is developed. Its state is one store (`session/editorStore.ts`), which the canvas, the
 * decodes and saving follow; the edit changes only through `session/commit.ts`. Other folders load the editor with
 * `import()`, so that a window starts without it.
 */
export { EditMode } from './EditMode.tsx';
export { drawStoredEdit } from './results/derivedPictures.ts';
