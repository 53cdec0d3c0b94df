import type { AnswerOf } from '../../bridge/contract/index.ts';
import { broadcastAll, broadcastExceptSender, handle, type Page } from '../../bridge/main/index.ts';
import {
  createEditVariant,
  deleteEditVariant,
  deleteMediaStack,
  getAllEditVariants,
  getAllMediaAutoStackOverrides,
  getAllMediaStacks,
  pathOfRecords,
  setMediaAutoStackIgnored,
  setMediaAutoStackTop,
  setMediaStackTop,
  updateEditVariant,
  upsertMediaStack,
} from '../store/index.ts';

/** Stacks and edit variants. Every change answers the whole list as it is afterwards. */
export function registerStackOperations(): void {
  handle('saveMediaStack', (sender, stack) => {
    const { filePaths, topFilePath } = stack;
    upsertMediaStack({
      ...stack,
      filePaths: filePaths.map(pathOfRecords),
      topFilePath: pathOfRecords(topFilePath),
    });
    return broadcastStacks(sender).mediaStacks;
  });
  handle('deleteMediaStack', (sender, stackId) => {
    deleteMediaStack(stackId);
    return broadcastStacks(sender).mediaStacks;
  });
  handle('setMediaStackTop', (sender, stackId, topFilePath) => {
    setMediaStackTop(stackId, pathOfRecords(topFilePath));
    return broadcastStacks(sender).mediaStacks;
  });
  handle('setMediaAutoStackTop', (sender, autoStackKey, topFilePath) => {
    setMediaAutoStackTop(autoStackKey, pathOfRecords(topFilePath));
    return broadcastStacks(sender).mediaAutoStackOverrides;
  });
  handle('setMediaAutoStackIgnored', (sender, autoStackKey, ignored) => {
    setMediaAutoStackIgnored(autoStackKey, ignored);
    return broadcastStacks(sender).mediaAutoStackOverrides;
  });

  handle('createEditVariant', (sender, originalFilePath, options): AnswerOf<'createEditVariant'> => {
    try {
      const { copyFromFilePath } = options;
      const variant = createEditVariant(pathOfRecords(originalFilePath), {
        ...options,
        ...(copyFromFilePath && { copyFromFilePath: pathOfRecords(copyFromFilePath) }),
      });
      return { ok: true, variant, editVariants: broadcastVariants(sender) };
    } catch (error) {
      return { ok: false, error: String(error), editVariants: getAllEditVariants() };
    }
  });
  handle('updateEditVariant', (sender, variantId, patch) => {
    const variant = updateEditVariant(variantId, patch);
    return { ok: variant !== null, variant, editVariants: broadcastVariants(sender) };
  });
  handle('deleteEditVariant', (sender, variantId): AnswerOf<'deleteEditVariant'> => {
    deleteEditVariant(variantId);
    return { ok: true, editVariants: broadcastVariants(sender) };
  });
}

/** For all windows, when photos have left the library, and their stacks and edit variants with them. */
export function broadcastStacksAndVariants(): void {
  broadcastAll('onMediaStacksUpdated', readStacks());
  broadcastAll('onEditVariantsUpdated', { editVariants: getAllEditVariants() });
}

const readStacks = () => ({
  mediaStacks: getAllMediaStacks(),
  mediaAutoStackOverrides: getAllMediaAutoStackOverrides(),
});

function broadcastStacks(sender: Page) {
  const stacks = readStacks();
  broadcastExceptSender(sender, 'onMediaStacksUpdated', stacks);
  return stacks;
}

function broadcastVariants(sender: Page) {
  const editVariants = getAllEditVariants();
  broadcastExceptSender(sender, 'onEditVariantsUpdated', { editVariants });
  return editVariants;
}
