import { sumBy } from 'es-toolkit';
import { Trash2 } from 'lucide-react';
import { useEffect } from 'react';
import { useI18n } from '../../i18n/index.ts';
import { getCurrentVisibleFiles, inBackground, useFileStore } from '../../state/index.ts';
import { Button, Icon, withoutEmoji } from '../../ui/index.ts';
import { countHidden, hiddenFilesNote } from './changeTrash.ts';
import { deletePermanently } from './deletePermanently.ts';
import { restore } from './restore.ts';
import styles from './TrashActionBar.module.css';

/** Sums up the whole trash, whatever part of it is shown, and restores or empties it. */
export function TrashActionBar() {
  const { t } = useI18n();
  const entries = useFileStore((store) => store.trashEntries);
  useWholeTrashInsteadOfNothing();
  if (entries.length === 0) return null;
  const size = trashSize(sumBy(entries, ({ fileSize }) => fileSize));
  // Not every system has a glyph for the bin in the text.
  const summary = withoutEmoji(t('trash.summary', { count: entries.length, size }));
  const hidden = hiddenFilesNote(t, countHidden(entries));
  return (
    <div className={styles.bar}>
      <Icon shape={Trash2} />
      <span className={styles.summary}>
        {summary} {hidden && `· ${hidden}`}
      </span>
      <Button onClick={() => inBackground(restore(entries))}>{t('trash.restoreAll')}</Button>
      <Button kind="danger" onClick={() => inBackground(deletePermanently(entries))}>
        {t('trash.emptyAction')}
      </Button>
    </div>
  );
}

/**
 * Shows the whole trash when the shown day or unit has lost its last file: its row is gone too, and with it the way
 * back.
 */
function useWholeTrashInsteadOfNothing(): void {
  const isEmpty = useFileStore((store) => getCurrentVisibleFiles(store).length === 0);
  const isNarrowed = useFileStore((store) => Boolean(store.activeTrashUnit ?? store.activeTrashDate));
  useEffect(() => {
    if (isEmpty && isNarrowed) useFileStore.getState().setActiveTrashUnit(null);
  }, [isEmpty, isNarrowed]);
}

const KIB = 1024;
const MIB = KIB ** 2;
const GIB = KIB ** 3;

/** As in "1.5 GB", "12 MB" or "300 KB". */
export function trashSize(bytes: number): string {
  if (bytes > GIB) return `${(bytes / GIB).toFixed(1)} GB`;
  return bytes > MIB ? `${Math.round(bytes / MIB)} MB` : `${Math.round(bytes / KIB)} KB`;
}
