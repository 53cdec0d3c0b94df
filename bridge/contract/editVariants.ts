/*
 * Declares how a window creates, changes and deletes edit variants, and the event that hands out
 * the list of them. `createEditVariant` fills in missing or null options, so the main process gets
 * two arguments in either case: a call with only a path sends that path and `{}`.
 */
import type { EditVariant, EditVariantPatch, NewEditVariant } from '../../common/edit/editVariant.ts';
import { event, request, shapedRequest } from './kinds.ts';

/** Every answer carries all variants as they are afterwards. */
type EditVariantCreated =
  | { ok: true; variant: EditVariant; editVariants: EditVariant[] }
  | { ok: false; error: string; editVariants: EditVariant[] };
/**
 * The type doesn't tie `variant` to `ok`, so check it for null even after a success.
 */
type EditVariantUpdated = { ok: boolean; variant: EditVariant | null; editVariants: EditVariant[] };
type EditVariantDeleted = { ok: true; editVariants: EditVariant[] };

export const editVariants = {
  createEditVariant: shapedRequest<
    [originalFilePath: string, options?: NewEditVariant | null],
    [originalFilePath: string, options: NewEditVariant],
    EditVariantCreated
  >('edit-variants:create', (originalFilePath, options) => [originalFilePath, options ?? {}]),
  updateEditVariant: request<[variantId: string, patch: EditVariantPatch], EditVariantUpdated>(
    'edit-variants:update',
  ),
  deleteEditVariant: request<[variantId: string], EditVariantDeleted>('edit-variants:delete'),

  onEditVariantsUpdated: event<{ editVariants: EditVariant[] }>('edit-variants:updated'),
};
