/*
 * Switches between two layouts by whether a folder is registered: the invitation of EmptyLibrary,
 * or a resizable panel with the media toggle, the tree and a footer for adding folders and opening
 * the trash. All state comes from the store, so adding the first folder is enough to bring up the
 * tree.
 */
import { useI18n } from '../../i18n/index.ts';
import { inBackground, useFileStore } from '../../state/index.ts';
import { Button } from '../../ui/index.ts';
import { ResizablePanel } from '../ResizablePanel.tsx';
import { canAddFolders, chooseFolders } from './addFolders.ts';
import { EmptyLibrary } from './EmptyLibrary.tsx';
import styles from './FolderPanel.module.css';
import { FolderTree } from './FolderTree.tsx';
import { MediaModeToggle } from './MediaModeToggle.tsx';
import { TrashSection } from './trash/TrashSection.tsx';

export function FolderPanel() {
  const { t } = useI18n();
  const hasFolders = useFileStore((state) => state.currentFolders.length > 0);
  // Past the return below there is at least one folder, so there this means that no scan is
  // running.
  const canAdd = useFileStore(canAddFolders);
  const hasTrash = useFileStore((state) => state.trashEnabled);

  // Has to stay below the hooks, which must run in the same order on each render.
  if (!hasFolders) return <EmptyLibrary hasTrash={hasTrash} />;
  return (
    <ResizablePanel>
      <div className={styles.panel}>
        <h2 className={styles.title}>{t('folder.folders')}</h2>
        <div className={styles.list}>
          <MediaModeToggle />
          <FolderTree />
        </div>
        <footer className={styles.footer}>
          <Button disabled={!canAdd} onClick={() => inBackground(chooseFolders())}>
            {t('folder.addFolder')}
          </Button>
          {hasTrash && <TrashSection />}
        </footer>
      </div>
    </ResizablePanel>
  );
}
