import { useState } from 'react';
import type { DisplaySnapshot, WorkspaceEntry } from '../../../common/shell/workspace.ts';
import { showConfirm } from '../../dialogs/index.ts';
import { useI18n } from '../../i18n/index.ts';
import { Button, Checkbox, tooltip } from '../../ui/index.ts';
import { formatDisplaySummary, matchesCurrentEnv } from './displays.ts';
import { RenameField } from './RenameField.tsx';
import type { Change } from './useWorkspaces.ts';
import styles from './WorkspaceRow.module.css';

interface WorkspaceRowProps {
  workspace: WorkspaceEntry;
  currentDisplays: readonly DisplaySnapshot[];
  isPinned: boolean;
  isBusy: boolean;
  change: Change;
  onLoad: () => void;
}

export function WorkspaceRow({
  workspace,
  currentDisplays,
  isPinned,
  isBusy,
  change,
  onLoad,
}: WorkspaceRowProps) {
  const { t, language } = useI18n();
  const [isRenaming, setIsRenaming] = useState(false);
  const { id, name, updatedAt, data } = workspace;
  const isForNow = matchesCurrentEnv(workspace, currentDisplays);

  const rename = async (newName: string) => {
    if (newName) await change(window.vexaAPI.workspaceRename(id, newName), 'workspace.renameFailed');
    setIsRenaming(false);
  };
  const remove = async () => {
    const isWanted = await showConfirm({
      text: (t) => t('workspace.deleteConfirm', { name }),
      action: 'common.delete',
      isIrreversible: true,
    });
    if (isWanted) await change(window.vexaAPI.workspaceDelete(id));
  };

  return (
    <li className={styles.row} data-is-for-now={isForNow}>
      <div className={styles.about}>
        {isRenaming ? (
          <RenameField name={name} onRename={rename} onCancel={() => setIsRenaming(false)} />
        ) : (
          <div className={styles.heading}>
            <span className={styles.name}>{name}</span>
            {isForNow && <span className={styles.badge}>{t('workspace.matchesCurrent')}</span>}
          </div>
        )}
        <div>{formatDisplaySummary(data.displays, t)}</div>
        <div>
          {new Date(updatedAt).toLocaleString(language)}
          {data.secondary && ` · ${t('workspace.secondary', { mode: data.secondary.mode })}`}
        </div>
      </div>
      <div className={styles.actions}>
        <span {...tooltip(t('workspace.pinTitle'))}>
          <Checkbox
            label={t('workspace.pin')}
            isChecked={isPinned}
            disabled={isBusy}
            onChange={(on) => change(window.vexaAPI.workspaceSetPriority(id, on), 'workspace.priorityFailed')}
          />
        </span>
        <Button disabled={isBusy} onClick={onLoad}>
          {t('workspace.load')}
        </Button>
        {/* A hidden button keeps its room, so that its neighbours don't move under the pointer. */}
        <Button
          disabled={isBusy}
          onClick={() => setIsRenaming(true)}
          style={{ visibility: isRenaming ? 'hidden' : undefined }}
        >
          {t('workspace.rename')}
        </Button>
        <Button kind="danger" disabled={isBusy} onClick={remove}>
          {t('common.delete')}
        </Button>
      </div>
    </li>
  );
}
