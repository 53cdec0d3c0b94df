import { type DialogText, showConfirm } from '../dialogs/index.ts';
import { askBeforeClose } from './pendingSaves.ts';

interface Work {
  /** Says what would be missing if the window closed now; null when nothing is going on. */
  question: () => DialogText | null;
  /** Resolves when the window may close. */
  finish: () => Promise<unknown>;
}

/** For work that ends with this window: whoever closes it or quits says whether to wait. Returns what unregisters it. */
export function finishBeforeClose({ question, finish }: Work): () => void {
  return askBeforeClose(async () => {
    const text = question();
    if (!text) return;
    window.vexaAPI.previewBeforeCloseAsks();
    const endsNow = await showConfirm({
      text,
      action: 'common.closeNow',
      cancelLabel: 'common.finishFirst',
      isIrreversible: true,
    });
    if (!endsNow) await finish();
  });
}
