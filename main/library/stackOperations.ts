import type { AnswerOf } from '../../bridge/contract/index.ts';
import { broadcastExceptSender, handle, type Page } from '../../bridge/main/index.ts';
import {
  createEditVariant,
  deleteEditVariant,
  deleteMediaStack,
  getAllEditVariants,
  getAllMediaAutoStackOverrides,
  getAllMediaStacks,
  setMediaAutoStackIgnored,
  setMediaAutoStackTop,
  setMediaStackTop,
  updateEditVariant,
  upsertMediaStack,
} from '../store/index.ts';

/** Stacks and edit variants. Every change answers the whole list as it is afterwards. */
export function registerStackOperations(): void {
  handle('saveMediaStack', (sender, stack) => {
    upsertMediaStack(stack);
    return tellOthersOfStacks(sender).mediaStacks;
  });
  handle('deleteMediaStack', (sender, stackId) => {
    deleteMediaStack(stackId);
    return tellOthersOfStacks(sender).mediaStacks;
  });
  handle('setMediaStackTop', (sender, stackId, topFilePath) => {
    setMediaStackTop(stackId, topFilePath);
    return tellOthersOfStacks(sender).mediaStacks;
  });
  handle('setMediaAutoStackTop', (sender, autoStackKey, topFilePath) => {
    setMediaAutoStackTop(autoStackKey, topFilePath);
    return tellOthersOfStacks(sender).mediaAutoStackOverrides;
  });
  handle('setMediaAutoStackIgnored', (sender, autoStackKey, ignored) => {
    setMediaAutoStackIgnored(autoStackKey, ignored);
    return tellOthersOfStacks(sender).mediaAutoStackOverrides;
  });

  handle('createEditVariant', (sender, originalFilePath, options): AnswerOf<'createEditVariant'> => {
    try {
      const variant = createEditVariant(originalFilePath, options);
      return { ok: true, variant, editVariants: tellOthersOfVariants(sender) };
    } catch (error) {
      return { ok: false, error: String(error), editVariants: getAllEditVariants() };
    }
  });
  handle('updateEditVariant', (sender, variantId, patch) => {
    const variant = updateEditVariant(variantId, patch);
    return { ok: variant !== null, variant, editVariants: tellOthersOfVariants(sender) };
  });
  handle('deleteEditVariant', (sender, variantId): AnswerOf<'deleteEditVariant'> => {
    deleteEditVariant(variantId);
    return { ok: true, editVariants: tellOthersOfVariants(sender) };
  });
}

function tellOthersOfStacks(sender: Page) {
  const stacks = {
    mediaStacks: getAllMediaStacks(),
    mediaAutoStackOverrides: getAllMediaAutoStackOverrides(),
  };
  broadcastExceptSender(sender, 'onMediaStacksUpdated', stacks);
  return stacks;
}

function tellOthersOfVariants(sender: Page) {
  const editVariants = getAllEditVariants();
  broadcastExceptSender(sender, 'onEditVariantsUpdated', { editVariants });
  return editVariants;
}
