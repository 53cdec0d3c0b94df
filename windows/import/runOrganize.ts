import { messageOf } from '../../common/base/errors.ts';
import { isOrganizeConfigured } from '../../common/organize/organizeSettings.ts';
import type { TransferPreview, TransferResult } from '../../common/organize/transfer.ts';
import { applyPlan } from './applyPlan.ts';
import { refreshLibrary } from './refreshLibrary.ts';

export type OrganizeRun =
  | { phase: 'loading' | 'misconfigured' | 'applying' }
  | { phase: 'pending'; count: number }
  | { phase: 'failed'; error: string }
  | { phase: 'done'; plan: TransferPreview; result: TransferResult };

/** Runs the stored settings once. Returns what abandons the run, as long as it has not begun to move files. */
export function runOrganize(show: (run: OrganizeRun) => void): () => void {
  const { vexaAPI } = window;
  let isAbandoned = false;

  async function run(): Promise<OrganizeRun | null> {
    const settings = await vexaAPI.organizeGetSettings();
    if (isAbandoned) return null;
    if (!isOrganizeConfigured(settings)) return { phase: 'misconfigured' };
    const plan = await vexaAPI.organizePreview(settings);
    if (isAbandoned) return null;
    const { items, errors, summary } = plan;
    if (items.length === 0 && summary.pendingLocalFiles > 0)
      return { phase: 'pending', count: summary.pendingLocalFiles };
    if (items.length === 0 && errors.length > 0) return { phase: 'failed', error: errors.join('\n') };

    show({ phase: 'applying' });
    const result = await applyPlan(plan, vexaAPI.organizeApply, (t) => t('organize.closing'));
    refreshLibrary(items);
    return { phase: 'done', plan, result };
  }

  run().then(
    (ended) => ended && show(ended),
    (error) => show({ phase: 'failed', error: messageOf(error) }),
  );
  return () => {
    isAbandoned = true;
    vexaAPI.transferCancelPreview();
  };
}
