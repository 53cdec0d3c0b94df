import { LayoutPanelLeft } from 'lucide-react';
import { useState } from 'react';
import { useI18n } from '../../i18n/index.ts';
import { Button, Dialog, EmptyState, TextField } from '../../ui/index.ts';
import { formatDisplaySummary, sortWorkspaces } from './displays.ts';
import { useWorkspaces } from './useWorkspaces.ts';
import styles from './WorkspaceModal.module.css';
import { WorkspaceRow } from './WorkspaceRow.tsx';

/** Saves where the windows stand, and brings them back there. */
export function WorkspaceModal({ onClose }: { onClose: () => void }) {
  const { t } = useI18n();
  const { saved, isBusy, change, load } = useWorkspaces();
  const [name, setName] = useState('');
  if (!saved) return null;

  const { currentDisplays, pinnedIds } = saved;
  const canSave = !isBusy && name.trim() !== '';
  const save = async () => {
    if (canSave && (await change(window.vexaAPI.workspaceSave(name.trim()), 'workspace.saveFailed')))
      setName('');
  };
  const loadAndClose = async (id: string) => {
    if (await load(id)) onClose();
  };
  const close = () => {
    // A name that is being changed counts when its field is left, also by closing the dialog.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
    onClose();
  };

  return (
    <Dialog title={t('workspace.manageTitle')} closeLabel={t('common.close')} onClose={close} closesOutside>
      <div className={styles.content}>
        <p className={styles.current}>
          {t('workspace.current', { summary: formatDisplaySummary(currentDisplays, t) })}
        </p>
        <div className={styles.save}>
          <TextField
            label={t('workspace.namePlaceholder')}
            isLabelHidden
            placeholder={t('workspace.namePlaceholder')}
            value={name}
            onChange={setName}
            onEnter={save}
            autoFocus
          />
          <Button kind="primary" disabled={!canSave} onClick={save}>
            {t('workspace.saveCurrent')}
          </Button>
        </div>
        {saved.workspaces.length === 0 && (
          <EmptyState icon={LayoutPanelLeft} title={t('workspace.noneSaved')} />
        )}
        <ul className={styles.list}>
          {sortWorkspaces(saved.workspaces, currentDisplays).map((workspace) => (
            <WorkspaceRow
              key={workspace.id}
              workspace={workspace}
              currentDisplays={currentDisplays}
              isPinned={pinnedIds.has(workspace.id)}
              isBusy={isBusy}
              change={change}
              onLoad={() => loadAndClose(workspace.id)}
            />
          ))}
        </ul>
      </div>
    </Dialog>
  );
}
