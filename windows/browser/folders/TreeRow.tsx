import { Minus, Plus } from 'lucide-react';
import type { ComponentProps, MouseEvent } from 'react';
import { useFileStore } from '../../state/index.ts';
import { Icon } from '../../ui/index.ts';
import styles from './TreeRow.module.css';

const INDENT = 12;

interface TreeRowProps extends ComponentProps<'div'> {
  /** The name that type-ahead search matches. */
  name: string;
  /** From 1. */
  level: number;
  isShown: boolean;
  /** For a folder that has subfolders: its path, and whether they are listed. */
  opens?: { path: string; isOpen: boolean };
}

/** A row of the folder tree, whose keys are handled by the tree. */
export function TreeRow({ name, level, isShown, opens, children, ...row }: TreeRowProps) {
  const toggle = (event: MouseEvent) => {
    event.stopPropagation();
    if (opens) useFileStore.getState().toggleExpandedFolderPath(opens.path);
  };
  return (
    <div
      role="treeitem"
      tabIndex={-1}
      className={styles.row}
      style={{ paddingInlineStart: level === 1 ? 4 : INDENT * level }}
      aria-level={level}
      aria-selected={isShown}
      aria-expanded={opens?.isOpen}
      data-name={name}
      {...row}
    >
      {opens ? (
        <button
          type="button"
          tabIndex={-1}
          aria-hidden
          className={styles.toggle}
          data-toggle
          onClick={toggle}
        >
          <Icon shape={opens.isOpen ? Minus : Plus} />
        </button>
      ) : (
        <span className={styles.toggle} />
      )}
      {children}
    </div>
  );
}
