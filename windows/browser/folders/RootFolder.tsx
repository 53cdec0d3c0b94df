/*
 * Adds to the plain row what acts on a registered folder: a context menu, the inline label field
 * and dragging. Two local states drive it: where the menu is open, and whether the label is being
 * edited. Choosing to change the label puts LabelField into the row, and its end either passes a
 * name to onLabel or drops it.
 */
import { type ComponentProps, useState } from 'react';
import { useI18n } from '../../i18n/index.ts';
import { inBackground, rescanFolders, useFileStore } from '../../state/index.ts';
import { Menu, type MenuAnchor, type MenuEntry } from '../../ui/index.ts';
import { LabelField } from './LabelField.tsx';
import styles from './RootFolder.module.css';
import { RootFolderRow, type RootFolderRowProps } from './RootFolderRow.tsx';
import { removeFolder } from './removeFolder.ts';

interface RootFolderProps extends Omit<RootFolderRowProps, 'labelField'> {
  /** An empty text removes the label. */
  onLabel: (label: string) => void;
  /** The props for reordering by drag and drop. */
  block: ComponentProps<'div'>;
}

/** A registered folder with its menu. Its children are the rows of what is in it, which move with it. */
export function RootFolder({ onLabel, block, children, ...row }: RootFolderProps) {
  const { t } = useI18n();
  // Only read here: both stay in the row props, which are passed on whole.
  const { folder, label } = row;
  const isScanning = useFileStore((state) => state.isScanning);
  // Undefined while the menu is closed.
  const [menuAt, setMenuAt] = useState<MenuAnchor>();
  const [isNaming, setIsNaming] = useState(false);

  // An unlabelled folder has no entry for removing the label. Refreshing and deleting wait for a
  // running scan, while labels can be changed during one.
  const entries: MenuEntry[] = [
    { label: t('folder.changeLabel'), onSelect: () => setIsNaming(true) },
    ...(label ? [{ label: t('folder.removeLabel'), onSelect: () => onLabel('') }] : []),
    'separator',
    { label: t('common.refresh'), disabled: isScanning, onSelect: () => rescanFolders([folder.path]) },
    {
      label: t('common.delete'),
      isDangerous: true,
      disabled: isScanning,
      onSelect: () => inBackground(removeFolder(folder.path, folder.total)),
    },
  ];
  // Undefined means cancelled. An empty name is a valid answer that removes the label, so the
  // check must not be for truthiness.
  const endNaming = (name?: string) => {
    setIsNaming(false);
    if (name !== undefined) onLabel(name);
  };

  // Draggable comes after the block's props to override them: while the label is being edited,
  // dragging the pointer should select text and not move the folder. The context menu belongs to
  // the root's own row, not to the subfolders below it.
  return (
    <>
      <div className={styles.block} {...block} draggable={!isNaming}>
        <RootFolderRow
          {...row}
          labelField={isNaming && <LabelField label={label ?? ''} onEnd={endNaming} />}
          onContextMenu={(event) => {
            event.preventDefault();
            setMenuAt({ x: event.clientX, y: event.clientY });
          }}
        />
        {children}
      </div>
      <Menu at={menuAt} entries={entries} width={180} onClose={() => setMenuAt(undefined)} />
    </>
  );
}
