import { useEffect, useState } from 'react';
import { showAlert } from '../../dialogs/index.ts';
import { inBackground, useFileStore } from '../../state/index.ts';
import { WorkspaceModal } from './WorkspaceModal.tsx';

/** Shows the saved workspaces when the menu asks for them. With a single window there is nothing to arrange. */
export function WorkspaceManager() {
  const [isOpen, setIsOpen] = useState(false);

  useEffect(
    () =>
      window.vexaAPI.onOpenWorkspaceManage(() => {
        if (useFileStore.getState().multiWindowEnabled) setIsOpen(true);
        else inBackground(showAlert({ text: (t) => t('app.workspace.requiresMultiWindow') }));
      }),
    [],
  );
  return isOpen && <WorkspaceModal onClose={() => setIsOpen(false)} />;
}
