import { nameOf } from '../../common/base/paths.ts';
import { variantFileName } from './list/displayFile.ts';
import { useFileStore } from './store/fileStore.ts';

/** What the grid calls the entry at a display path. */
export const useDisplayName = (displayPath: string): string =>
  useFileStore(({ editVariantByDisplayPath }) => {
    const variant = editVariantByDisplayPath.get(displayPath);
    return variant ? variantFileName(nameOf(variant.originalFilePath), variant) : nameOf(displayPath);
  });
