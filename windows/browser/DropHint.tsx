import { useI18n } from '../i18n/index.ts';
import { useFileStore } from '../state/index.ts';
import styles from './DropHint.module.css';
import { canAddFolders } from './folders/index.ts';
import { useIsDraggingFolders } from './useIsDraggingFolders.ts';

/** Shows that a folder can be dropped anywhere in the window, while there may be one over it. */
export function DropHint() {
  const { t } = useI18n();
  const areFoldersOver = useIsDraggingFolders();
  const canAdd = useFileStore(canAddFolders);
  return (
    areFoldersOver && (
      <div className={styles.hint} data-can-drop={canAdd}>
        <span>{t(canAdd ? 'folder.addFolder' : 'status.scanning')}</span>
      </div>
    )
  );
}
