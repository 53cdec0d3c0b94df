import { useMemo } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { useFileStore } from '../../../state/index.ts';
import { countTags, tagTargets } from '../taggedFiles.ts';

/** The files that are to be tagged, and how many of them have each tag. */
export function useTagTargets() {
  const selection = useFileStore(
    useShallow(({ selectedFiles, selectedFile, stillPreviewPath }) => ({
      selectedFiles,
      selectedFile,
      stillPreviewPath,
    })),
  );
  const fileCustomTags = useFileStore((store) => store.fileCustomTags);
  const targets = useMemo(() => tagTargets(selection), [selection]);
  const tagCounts = useMemo(() => countTags(targets, fileCustomTags), [targets, fileCustomTags]);
  return { targets, tagCounts };
}
