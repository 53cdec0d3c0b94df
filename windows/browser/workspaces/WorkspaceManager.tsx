import { useEffect, useState } from 'react';
import { useI18n } from '../../i18n/index.ts';
import { useFileStore } from '../../state/index.ts';
import { WorkspaceModal } from './WorkspaceModal.tsx';

/** Shows the saved workspaces when the menu asks for them. */
export function WorkspaceManager() {
  const { t } = useI18n();
  const [isOpen, setIsOpen] = useState(false);

  useEffect(
    () =>
      window.vexaAPI.onOpenWorkspaceManage(() => {
        if (useFileStore.getState().multiWindowEnabled) setIsOpen(true);
        else window.alert(t('app.workspace.requiresMultiWindow'));
      }),
    [t],
  );
  return isOpen && <WorkspaceModal onClose={() => setIsOpen(false)} />;
}
