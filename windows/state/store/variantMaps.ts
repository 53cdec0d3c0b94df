import { type EditVariant, editVariantDisplayPath } from '../../../common/edit/editVariant.ts';
import type { FileStore } from './fileStore.ts';

/** The variants by all that they are looked up by. */
export function variantMaps(
  variants: readonly EditVariant[],
): Pick<FileStore, 'editVariants' | 'editVariantByDisplayPath' | 'editVariantsByOriginalPath'> {
  const sound = variants
    .filter(({ variantId, originalFilePath }) => variantId && originalFilePath)
    .toSorted((one, other) => one.sortOrder - other.sortOrder || one.createdAt - other.createdAt);
  return {
    editVariants: new Map(sound.map((variant) => [variant.variantId, variant])),
    editVariantByDisplayPath: new Map(
      sound.map((variant) => [editVariantDisplayPath(variant.variantId), variant]),
    ),
    editVariantsByOriginalPath: Map.groupBy(sound, ({ originalFilePath }) => originalFilePath),
  };
}
