import path from 'node:path';
import type { FileEntry } from '../common/library/mediaFile.ts';

const state = path.resolve(import.meta.dirname, '../windows/state');

/** What is measured of a window's store. Its own types are made for pages. */
interface WindowStore {
  addFiles: (files: readonly FileEntry[]) => void;
  setThumbnails: (reports: { filePath: string; thumbPath: string | null }[]) => void;
}

/** The store of a window without its page, and the list that the window shows after each change. */
export async function openWindowStore(): Promise<{ store: WindowStore; showList: () => void }> {
  const { useFileStore } = await import(path.join(state, 'store/fileStore.ts'));
  const { getCurrentVisibleFiles } = await import(path.join(state, 'list/index.ts'));
  return { store: useFileStore.getState(), showList: () => getCurrentVisibleFiles(useFileStore.getState()) };
}

/** In folders of 250, as cameras name them. */
export function scannedFiles(count: number): FileEntry[] {
  return Array.from({ length: count }, (_, number) => {
    const fileName = `DSC_${String(number % 10_000).padStart(4, '0')}.NEF`;
    return {
      filePath: `/Volumes/Photos/Archive/Day ${Math.floor(number / 250)}/${fileName}`,
      fileName,
      fileSize: 52_000_000,
      mtime: number,
      extension: '.nef',
      codecType: 'NEF',
      mediaType: 'still',
    };
  });
}
