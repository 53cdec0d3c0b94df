import { useEffect, useState } from 'react';
import { tell } from '../../messages/index.ts';
import { useFileStore } from '../../state/index.ts';
import { WorkspaceModal } from './WorkspaceModal.tsx';

/** Shows the saved workspaces when the menu asks for them. */
export function WorkspaceManager() {
  const [isOpen, setIsOpen] = useState(false);

  useEffect(
    () =>
      window.vexaAPI.onOpenWorkspaceManage(() => {
        if (useFileStore.getState().multiWindowEnabled) setIsOpen(true);
        else void tell({ text: (t) => t('app.workspace.requiresMultiWindow') });
      }),
    [],
  );
  return isOpen && <WorkspaceModal onClose={() => setIsOpen(false)} />;
}
