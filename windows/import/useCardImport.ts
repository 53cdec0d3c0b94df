import { useEffect, useState } from 'react';
import { messageOf } from '../../common/base/errors.ts';
import { changedOrganizeSourcePaths, type TransferResult } from '../../common/organize/transfer.ts';
import { useFileStore } from '../state/index.ts';
import { applyPlan } from './applyPlan.ts';
import { followImportPreview, type ImportPreview } from './followImportPreview.ts';
import { refreshLibrary } from './refreshLibrary.ts';

type ImportRun =
  | { phase: 'compose' | 'applying' }
  | { phase: 'done'; result: TransferResult }
  | { phase: 'failed'; error: string };

export type CardImport = ReturnType<typeof useCardImport>;

/** One import, from the choice of its folders to its report. */
export function useCardImport() {
  const folders = useFileStore(({ currentFolders }) => currentFolders);
  const [source, setSource] = useState('');
  const [destination, setDestination] = useDestination(folders);
  const [preview, setPreview] = useState<ImportPreview>({ state: 'none' });
  const [run, setRun] = useState<ImportRun>({ phase: 'compose' });
  const isComposing = run.phase === 'compose';

  useEffect(() => {
    if (!isComposing) return;
    if (!source || !destination) return setPreview({ state: 'none' });
    return followImportPreview(source, destination, setPreview);
  }, [isComposing, source, destination]);

  const items = preview.state === 'ready' ? preview.plan.items : [];
  async function start() {
    if (preview.state !== 'ready') return;
    setRun({ phase: 'applying' });
    const { importApply } = window.vexaAPI;
    const result = await applyPlan(preview.plan, importApply, (t) => t('import.closing')).catch(messageOf);
    if (typeof result === 'string') return setRun({ phase: 'failed', error: result });
    setRun({ phase: 'done', result });
    window.vexaAPI.importSaveSettings({ destFolder: destination }).catch(warn);
    refreshLibrary(items);
  }

  const newCount = changedOrganizeSourcePaths(items).length;
  return { folders, source, setSource, destination, setDestination, preview, run, newCount, start };
}

/**
 * The folder to import into: at first that of the last import, or else the first one. Empty when the chosen folder has
 * left the library.
 */
function useDestination(folders: readonly string[]) {
  const [chosen, setChosen] = useState<string | null>(null);
  useEffect(() => {
    void window.vexaAPI
      .importGetSettings()
      .catch(warn)
      .then((stored) => {
        const { currentFolders } = useFileStore.getState();
        const first = currentFolders.find((folder) => folder === stored?.destFolder) ?? currentFolders[0];
        setChosen((meanwhile) => meanwhile ?? first ?? '');
      });
  }, []);
  return [folders.find((folder) => folder === chosen) ?? '', setChosen] as const;
}

/** The last destination is a convenience only. */
const warn = (error: unknown) => console.warn('[import] the last destination is not remembered:', error);
