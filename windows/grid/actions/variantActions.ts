import type { CommandContext } from '../../commands/index.ts';
import { showConfirm, showPrompt } from '../../dialogs/index.ts';

export async function renameVariant({ store, file }: CommandContext): Promise<void> {
  const variant = file?.editVariant;
  if (!variant) return;
  const typed = await showPrompt({
    text: (t) => t('file.renameVariant'),
    field: { label: 'file.variantLabelPrompt', text: variant.label },
    action: 'common.save',
  });
  const label = typed?.trim();
  if (label && label !== variant.label) await store.updateEditVariant(variant.variantId, { label });
}

export async function deleteVariant({ store, file }: CommandContext): Promise<void> {
  const variant = file?.editVariant;
  if (!variant) return;
  const isWanted = await showConfirm({
    text: (t) => t('file.deleteVariantConfirm', { name: variant.label }),
    action: 'common.delete',
    isIrreversible: true,
  });
  if (isWanted) await store.deleteEditVariant(variant.variantId);
}
