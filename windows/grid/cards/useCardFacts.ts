import { useShallow } from 'zustand/react/shallow';
import { type DisplayFileEntry, effectiveLutPath, useFileStore } from '../../state/index.ts';

const NO_TAGS: readonly string[] = [];

export const sourcePathOf = ({ filePath, editVariant }: DisplayFileEntry) =>
  editVariant?.originalFilePath ?? filePath;

/**
 * All that a card shows of the store. An edit variant has marks of its own; what was read from the file is its
 * original's. One subscription finds it all, since hundreds of cards ask again at every change.
 */
export function useCardFacts(file: DisplayFileEntry) {
  const { filePath } = file;
  const sourcePath = sourcePathOf(file);
  return useFileStore(
    useShallow((store) => {
      const isCurrent = store.selectedFile?.filePath === filePath;
      return {
        isCurrent,
        isSelected: isCurrent || store.selectedFiles.has(filePath),
        rating: store.fileRatings.get(filePath) ?? 0,
        colorLabel: store.fileColorLabels.get(filePath) ?? 0,
        tagIds: store.fileCustomTags.get(filePath) ?? NO_TAGS,
        tagSettings: store.customTagSettings,
        isEdited: store.editedFilePaths.has(filePath),
        hasGpx: store.gpxFilePaths.has(sourcePath),
        metadata: store.fileMetadataMap.get(sourcePath),
        lutPath: effectiveLutPath(store, file),
        showAfPoints: store.showAfPoints,
        showIndexNumbers: store.showIndexNumbers,
      };
    }),
  );
}
