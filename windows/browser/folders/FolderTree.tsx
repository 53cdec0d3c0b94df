/*
 * Joins the folders and their counts with labels, scan progress and drag and drop, and hands each
 * root its share by path. The store holds which folder is shown and which are open; rows change it
 * through their clicks, and the new state comes back down as props. Only the contents of open
 * folders are rendered, so a closed folder costs a single row.
 */
import { useMemo } from 'react';
import { useI18n } from '../../i18n/index.ts';
import { rescanFolders, useFileStore } from '../../state/index.ts';
import { FileCount } from './FileCount.tsx';
import styles from './FolderTree.module.css';
import { RootFolder } from './RootFolder.tsx';
import { Subfolders } from './Subfolders.tsx';
import { showRootFolder } from './showFolder.ts';
import { TreeRow } from './TreeRow.tsx';
import { treeKeys } from './treeKeys.ts';
import { useFolderLabels } from './useFolderLabels.ts';
import { useFolders } from './useFolders.ts';
import { useReordering } from './useReordering.ts';

/** The registered folders and what is in them, to choose what the grid shows. */
export function FolderTree() {
  const { t } = useI18n();
  const { roots, folders, total, filtered, progress } = useFolders();
  const { labels, setLabel } = useFolderLabels();
  const reordering = useReordering(roots);
  // Null stands for all folders, which selects the first row.
  const shown = useFileStore((state) => state.activeFolder);
  const openPaths = useFileStore((state) => state.expandedFolderPaths);
  // Rows at all levels look up their path here, which a set answers without searching the list. It
  // is rebuilt only when the stored list changes.
  const open = useMemo(() => new Set(openPaths), [openPaths]);

  return (
    <div role="tree" aria-label={t('folder.folders')} className={styles.tree} {...treeKeys}>
      <TreeRow name={t('folder.all')} level={1} isShown={shown === null} onClick={() => showRootFolder(null)}>
        <div className={styles.all}>
          {t('folder.all')}
          <FileCount
            total={total}
            filtered={filtered}
            refreshLabel={t('folder.refreshAll')}
            onRefresh={() => rescanFolders(roots)}
          />
        </div>
      </TreeRow>
      {folders.map((folder) => {
        const { path, subfolders } = folder;
        // The roots are level 1, so their subfolders start at 2, and Subfolders adds one for each
        // step down. The rows are children of the root's block and thus move with it when it is
        // dragged.
        return (
          <RootFolder
            key={path}
            folder={folder}
            label={labels[path]}
            onLabel={(label) => setLabel(path, label)}
            progress={progress.get(path)}
            isShown={path === shown}
            isOpen={open.has(path)}
            block={reordering(path)}
          >
            {open.has(path) && <Subfolders folders={subfolders} level={2} shown={shown} open={open} />}
          </RootFolder>
        );
      })}
    </div>
  );
}
