/*
 * Takes the place of the whole folder panel while no folder is registered. The trash normally
 * opens from that panel's footer, so its button appears here too, provided that the trash is
 * enabled and holds something.
 */
import { FolderPlus, Trash2 } from 'lucide-react';
import { useI18n } from '../../i18n/index.ts';
import { inBackground, useFileStore } from '../../state/index.ts';
import { Button, EmptyState, Icon, tooltip } from '../../ui/index.ts';
import { chooseFolders } from './addFolders.ts';
import styles from './EmptyLibrary.module.css';
import { showTrash } from './showFolder.ts';

/** The panel before there is a folder. */
export function EmptyLibrary({ hasTrash }: { hasTrash: boolean }) {
  const { t } = useI18n();
  // Selects the number and not the list, so a change that leaves the number as it was causes no
  // render.
  const trashCount = useFileStore((state) => state.trashEntries.length);
  return (
    <nav className={styles.panel}>
      <EmptyState icon={FolderPlus} title={t('folder.addVideoFolder')}>
        <Button kind="primary" onClick={() => inBackground(chooseFolders())}>
          {t('folder.addFolder')}
        </Button>
        {hasTrash && trashCount > 0 && (
          <Button onClick={showTrash} {...tooltip(t('folder.showTrash'))}>
            <Icon shape={Trash2} />
            {t('folder.trashCount', { count: trashCount })}
          </Button>
        )}
      </EmptyState>
    </nav>
  );
}
