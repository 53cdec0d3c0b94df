import { Settings2 } from 'lucide-react';
import { useStore } from 'zustand';
import { useI18n } from '../../i18n/index.ts';
import { useFileStore } from '../../state/index.ts';
import { SidebarToggleButton } from '../../still/index.ts';
import { Button, IconButton, tooltip } from '../../ui/index.ts';
import { applyResetAllEdits } from '../session/actions.ts';
import { editorDialog, openDialog } from '../session/dialogs.ts';
import { EngineBadge } from './engines/EngineBadge.tsx';
import styles from './SidebarHeader.module.css';

export function SidebarHeader() {
  const { t } = useI18n();
  const isNavigationDialogOpen = useStore(editorDialog, (dialog) => dialog?.kind === 'navigation');
  const showsFilmstrip = useFileStore((state) => state.showEditFilmstrip);
  const showsInfoPanel = useFileStore((state) => state.showEditRightPanel);
  const { toggleEditFilmstrip, toggleEditRightPanel } = useFileStore.getState();
  return (
    <header className={styles.header}>
      <IconButton
        icon={Settings2}
        label={t('edit.az.openAria')}
        aria-expanded={isNavigationDialogOpen}
        onClick={() => openDialog({ kind: 'navigation' })}
        {...tooltip(t('edit.az.title'))}
      />
      <div className={styles.names}>
        <h2 className={styles.title}>{t('edit.title')}</h2>
        <EngineBadge />
      </div>
      <SidebarToggleButton
        side="bottom"
        active={showsFilmstrip}
        title={t('edit.filmstrip')}
        onClick={toggleEditFilmstrip}
      />
      <SidebarToggleButton
        side="left"
        active={showsInfoPanel}
        title={t('edit.exifCritique')}
        onClick={toggleEditRightPanel}
      />
      <Button onClick={() => applyResetAllEdits()} {...tooltip(t('edit.resetAllTitle'))}>
        {t('edit.resetAll')}
      </Button>
    </header>
  );
}
