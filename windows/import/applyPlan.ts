import type { TransferPreview, TransferResult } from '../../common/organize/transfer.ts';
import type { DialogText } from '../dialogs/index.ts';
import { finishBeforeClose } from '../state/index.ts';
import { dialogClosed } from './openDialog.ts';

/** Whether any file was left out, when the plan was made or when it was applied. */
export function isIncomplete({ summary, errors }: TransferPreview, result: TransferResult): boolean {
  return result.deferredCount + result.failedCount + summary.pendingLocalFiles + errors.length > 0;
}

/**
 * Applies a plan. Whoever closes the window or quits meanwhile is asked whether to wait for the end, and then gets to
 * read what was left out: people wipe their card next.
 */
export function applyPlan(
  plan: TransferPreview,
  apply: (items: TransferPreview['items']) => Promise<TransferResult>,
  question: DialogText,
): Promise<TransferResult> {
  const applying = apply(plan.items);
  const stopAsking = finishBeforeClose({
    question: () => question,
    async finish() {
      const result = await applying.catch(() => null);
      if (!result || isIncomplete(plan, result)) await dialogClosed();
    },
  });
  return applying.finally(stopAsking);
}
