import { useCallback, useEffect, useState } from 'react';
import type { DisplaySnapshot, WorkspaceEntry } from '../../../common/shell/workspace.ts';
import { showAlert } from '../../dialogs/index.ts';
import { inBackground, reportFailure } from '../../state/index.ts';

interface SavedWorkspaces {
  workspaces: WorkspaceEntry[];
  currentDisplays: DisplaySnapshot[];
  pinnedIds: ReadonlySet<string>;
}

type ChangeFailure = 'workspace.saveFailed' | 'workspace.renameFailed' | 'workspace.priorityFailed';

/** Makes a change and reloads the workspaces. Returns whether it succeeded; a failure is shown in a dialog. */
export type Change = (
  request: Promise<{ ok: boolean; error?: string }>,
  failure?: ChangeFailure,
) => Promise<boolean>;

/** The saved workspaces, undefined until they are there, and what can be done with them. */
export function useWorkspaces() {
  const [saved, setSaved] = useState<SavedWorkspaces>();
  const [isBusy, setIsBusy] = useState(false);

  const refresh = useCallback(async () => setSaved(await fetchSaved()), []);
  useEffect(() => inBackground(refresh()), [refresh]);

  const whileBusy = async (work: () => Promise<boolean>) => {
    setIsBusy(true);
    try {
      return await work();
    } catch (error) {
      reportFailure(error);
      return false;
    } finally {
      setIsBusy(false);
    }
  };
  const change: Change = (request, failure) =>
    whileBusy(async () => {
      const { ok, error } = await request;
      if (!ok && failure) await showAlert({ text: (t) => t(failure, { error: error || 'unknown' }) });
      await refresh();
      return ok;
    });
  /** Resolves to true once the main process has answered, even if the workspace could not be loaded. */
  const load = (id: string) =>
    whileBusy(async () => {
      const { ok, warnings } = await window.vexaAPI.workspaceApply(id);
      if (!ok) await showAlert({ text: (t) => t('workspace.loadFailed', { error: warnings.join('\n') }) });
      else if (warnings.length > 0) console.warn('[workspace] apply warnings:', warnings);
      return true;
    });
  return { saved, isBusy, change, load };
}

async function fetchSaved(): Promise<SavedWorkspaces> {
  const [workspaces, currentDisplays, pinned] = await Promise.all([
    window.vexaAPI.workspaceList(),
    window.vexaAPI.workspaceCurrentDisplays(),
    window.vexaAPI.workspaceListPriorities(),
  ]);
  return { workspaces, currentDisplays, pinnedIds: new Set(pinned.map(({ id }) => id)) };
}
