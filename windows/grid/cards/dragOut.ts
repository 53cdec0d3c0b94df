import type { DragEvent } from 'react';
import {
  type DisplayFileEntry,
  type FileStore,
  getCurrentVisibleFiles,
  inBackground,
  useFileStore,
} from '../../state/index.ts';
import { buildDragImage } from './dragImage.ts';
import { sourcePathOf } from './useCardFacts.ts';

/** Lets the user drop the files behind a card, or behind the whole selection, in another application. */
export function dragOut(event: DragEvent, file: DisplayFileEntry): void {
  event.preventDefault();
  const store = useFileStore.getState();
  const files = store.trashMode ? getCurrentVisibleFiles(store) : store.files;
  const filePaths = filesToDrag({ ...store, files }, file);
  if (filePaths.length === 0) return;
  const picture = event.currentTarget.querySelector<HTMLImageElement>('[data-thumbnail-surface="main"]');
  let isHeld = true;
  const letGo = () => {
    isHeld = false;
  };
  window.addEventListener('pointerup', letGo, { once: true });
  inBackground(buildDragImage(picture?.src, filePaths.length), (image) => {
    window.removeEventListener('pointerup', letGo);
    // A drag that begins once the button is up would drop the files wherever the pointer is.
    if (isHeld) window.vexaAPI.startDrag(filePaths, image);
  });
}

interface Dragged extends Pick<FileStore, 'selectedFiles' | 'resolveVariantSourcePath'> {
  files: readonly DisplayFileEntry[];
}

/** Each file once, however many of its variants are selected, and only those that are within reach. */
export function filesToDrag(store: Dragged, file: DisplayFileEntry): string[] {
  const { files, selectedFiles, resolveVariantSourcePath } = store;
  if (file.isOffline) return [];
  if (selectedFiles.size < 2 || !selectedFiles.has(file.filePath)) return [sourcePathOf(file)];
  const sources = new Set([...selectedFiles].map(resolveVariantSourcePath));
  const reachable = new Set<string>();
  for (const { filePath, isOffline } of files)
    if (!isOffline && sources.has(filePath)) reachable.add(filePath);
  return [...sources].filter((filePath) => reachable.has(filePath));
}
