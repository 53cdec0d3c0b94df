import { useEffect, useState } from 'react';
import { showConfirm } from '../../dialogs/index.ts';
import { inBackground, useFileStore } from '../../state/index.ts';
import { WorkspaceModal } from './WorkspaceModal.tsx';

/** Shows the saved workspaces when the menu asks for them. */
export function WorkspaceManager() {
  const [isOpen, setIsOpen] = useState(false);

  useEffect(
    () =>
      window.vexaAPI.onOpenWorkspaceManage(() =>
        inBackground(allowWindows(), (areAllowed) => areAllowed && setIsOpen(true)),
      ),
    [],
  );
  return isOpen && <WorkspaceModal onClose={() => setIsOpen(false)} />;
}

/** Workspaces need multi-window mode, so this offers to turn it on. */
async function allowWindows(): Promise<boolean> {
  const { multiWindowEnabled, setMultiWindowEnabled } = useFileStore.getState();
  if (multiWindowEnabled) return true;
  const isWanted = await showConfirm({
    text: (t) => t('app.workspace.requiresMultiWindow'),
    action: 'app.workspace.enableMultiWindow',
  });
  if (isWanted) setMultiWindowEnabled(true);
  return isWanted;
}
