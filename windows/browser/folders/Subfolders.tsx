import { Fragment, memo } from 'react';
import { nameOf } from '../../../common/base/paths.ts';
import { tooltipWhenCut } from '../../ui/index.ts';
import type { Folder } from './folderTree.ts';
import styles from './Subfolders.module.css';
import { showSubfolder } from './showFolder.ts';
import { TreeRow } from './TreeRow.tsx';

interface SubfoldersProps {
  folders: readonly Folder[];
  level: number;
  shown: string | null;
  open: ReadonlySet<string>;
}

/** The rows of the given folders. Below each open folder stand the rows of its subfolders. */
export function Subfolders({ folders, level, shown, open }: SubfoldersProps) {
  return folders.map(({ path, total, filtered, subfolders }) => (
    <Fragment key={path}>
      <SubfolderRow
        path={path}
        level={level}
        count={filtered === total ? `${total}` : `${filtered}/${total}`}
        isShown={path === shown}
        isOpen={subfolders.length > 0 ? open.has(path) : undefined}
      />
      {open.has(path) && <Subfolders folders={subfolders} level={level + 1} shown={shown} open={open} />}
    </Fragment>
  ));
}

interface SubfolderRowProps {
  path: string;
  level: number;
  count: string;
  isShown: boolean;
  /** Undefined for a folder without others in it. */
  isOpen: boolean | undefined;
}

/** Memoized: there may be thousands of rows, and a scan changes the counts of only a few. */
const SubfolderRow = memo(({ path, level, count, isShown, isOpen }: SubfolderRowProps) => (
  <TreeRow
    name={nameOf(path)}
    level={level}
    isShown={isShown}
    opens={isOpen === undefined ? undefined : { path, isOpen }}
    onClick={() => showSubfolder(path)}
  >
    <span className={styles.name} {...tooltipWhenCut}>
      {nameOf(path)}
    </span>
    <span className={styles.count}>{count}</span>
  </TreeRow>
));
