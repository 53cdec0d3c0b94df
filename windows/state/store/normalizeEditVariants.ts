import { type EditVariant, editVariantDisplayPath } from '../../../common/edit/editVariant.ts';
import type { FileStore } from './fileStore.ts';

/** Indexes the variants by id, by display path and by original path. */
export function normalizeEditVariants(
  variants: readonly EditVariant[],
): Pick<FileStore, 'editVariants' | 'editVariantByDisplayPath' | 'editVariantsByOriginalPath'> {
  const valid = variants
    .filter(({ variantId, originalFilePath }) => variantId && originalFilePath)
    .toSorted((one, other) => one.sortOrder - other.sortOrder || one.createdAt - other.createdAt);
  return {
    editVariants: new Map(valid.map((variant) => [variant.variantId, variant])),
    editVariantByDisplayPath: new Map(
      valid.map((variant) => [editVariantDisplayPath(variant.variantId), variant]),
    ),
    editVariantsByOriginalPath: Map.groupBy(valid, ({ originalFilePath }) => originalFilePath),
  };
}
