import { messageOf } from '../../common/base/errors.ts';
import { DEFAULT_ORGANIZE_EXTENSIONS } from '../../common/organize/organizeSettings.ts';
import type { TransferPreview } from '../../common/organize/transfer.ts';

export type ImportPreview =
  | { state: 'none' | 'building' }
  | { state: 'failed'; error: string }
  | { state: 'ready'; plan: TransferPreview };

const FIRST_PAUSE_MS = 2000;
const LONGEST_PAUSE_MS = 60_000;

/**
 * Plans an import, and plans it anew as long as files are still being fetched from a cloud. Returns what stops it: nothing
 * is shown after that.
 */
export function followImportPreview(
  sourceFolder: string,
  destFolder: string,
  show: (preview: ImportPreview) => void,
): () => void {
  const options = { sourceFolder, destFolder, extensions: DEFAULT_ORGANIZE_EXTENSIONS };
  let isStopped = false;
  let timer: ReturnType<typeof setTimeout> | undefined;

  async function ask(pendingBefore: number, pauseBeforeMs: number) {
    const plan = await window.vexaAPI.importPreview(options).catch(messageOf);
    if (isStopped) return;
    if (typeof plan === 'string') return show({ state: 'failed', error: plan });
    show({ state: 'ready', plan });
    const pending = plan.summary.pendingLocalFiles;
    // A file that never arrives must not keep the card busy.
    const pauseMs = pending < pendingBefore ? FIRST_PAUSE_MS : Math.min(pauseBeforeMs * 2, LONGEST_PAUSE_MS);
    if (pending > 0) timer = setTimeout(ask, pauseMs, pending, pauseMs);
  }

  show({ state: 'building' });
  void ask(Infinity, FIRST_PAUSE_MS);
  return () => {
    isStopped = true;
    clearTimeout(timer);
    window.vexaAPI.transferCancelPreview();
  };
}
