/*
 * Draws a root as a tree row with an online dot, up to two lines of names, the file count and the
 * progress of loading metadata. Whether the folder counts as online is worked out from the store's
 * report and the file counts together. The component keeps no state: clicks go to the store's side
 * through showRootFolder and rescanFolders, and the label field is supplied by the caller.
 */
import type { ComponentProps, ReactNode } from 'react';
import { nameOf } from '../../../common/base/paths.ts';
import { useI18n } from '../../i18n/index.ts';
import { type MetadataProgressSummary, rescanFolders, useFileStore } from '../../state/index.ts';
import { tooltip, tooltipWhenCut } from '../../ui/index.ts';
import { FileCount } from './FileCount.tsx';
import type { Folder } from './folderTree.ts';
import styles from './RootFolderRow.module.css';
import { showRootFolder } from './showFolder.ts';
import { TreeRow } from './TreeRow.tsx';

/**
 * Further div props, such as onContextMenu, go to the TreeRow. They are spread last, so they win
 * over the ones set here.
 */
export interface RootFolderRowProps extends ComponentProps<'div'> {
  folder: Folder;
  /** The user's name for it. */
  label: string | undefined;
  /** In place of the label while the user changes it. */
  labelField: ReactNode;
  progress: MetadataProgressSummary | undefined;
  isShown: boolean;
  isOpen: boolean;
}

export function RootFolderRow(props: RootFolderRowProps) {
  const { folder, label, labelField, progress, isShown, isOpen, ...row } = props;
  const { path, total, filtered, online, subfolders } = folder;
  const { t } = useI18n();
  // Undefined as long as nothing has been reported for this path.
  const reported = useFileStore((state) => state.folderOnlineStatus.get(path));
  // A report of false settles it. Otherwise one reachable file is enough, and an empty folder
  // counts as online: with 3 files of which 0 are reachable it is offline, with 0 files online.
  const isOnline = reported !== false && (online > 0 || total === 0);
  const onlineText = t(isOnline ? 'folder.online' : 'folder.offline');
  const parent = parentPath(path);

  // For /a/b/c, the label "Best" gives the lines "Best" and "c". Without a label they are "c" and
  // "a/b", since the name alone may be ambiguous.
  return (
    <TreeRow
      name={label ?? nameOf(path)}
      level={1}
      isShown={isShown}
      opens={subfolders.length > 0 ? { path, isOpen } : undefined}
      onClick={() => showRootFolder(path)}
      data-is-online={isOnline}
      {...row}
    >
      <span role="img" className={styles.dot} aria-label={onlineText} {...tooltip(onlineText)} />
      <div className={styles.facts}>
        {labelField || (label && <Line className={styles.label} text={label} />)}
        <Line className={label ? styles.second : styles.name} text={nameOf(path)} />
        {!label && parent && <Line className={styles.second} text={parent} />}
        <FileCount
          total={total}
          filtered={filtered}
          refreshLabel={t('common.refresh')}
          onRefresh={() => rescanFolders([path])}
        />
        {progress && progress.total > 0 && <Progress {...progress} />}
      </div>
    </TreeRow>
  );
}

const Line = ({ className, text }: { className: string | undefined; text: string }) => (
  <div className={className} {...tooltipWhenCut}>
    {text}
  </div>
);

/**
 * The loaded count is always shown here, the pending and empty ones only above zero. The caller
 * leaves the whole line out when the total is 0.
 */
function Progress({ loaded, total, pending, noData }: MetadataProgressSummary) {
  const { t } = useI18n();
  return (
    <div className={styles.progress}>
      <span>{t('folder.cachedProgress', { loaded, total })}</span>
      {pending > 0 && <span className={styles.pending}>{t('folder.pendingCount', { count: pending })}</span>}
      {noData > 0 && <span className={styles.noData}>{t('folder.noDataCount', { count: noData })}</span>}
    </div>
  );
}

/** The two folders above a folder, which distinguish it from others of the same name. */
export function parentPath(path: string): string {
  // Takes both kinds of separator and joins with a slash: /Volumes/CARD/DCIM/100NIKON loses its
  // last part, and the last two of the rest give CARD/DCIM. For /Clips only an empty part remains,
  // so the result is empty and the row omits the line.
  return path.split(/[/\\]/).slice(0, -1).slice(-2).join('/');
}
