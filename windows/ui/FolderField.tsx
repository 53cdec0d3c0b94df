import { FolderOpen } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from './Button.tsx';
import styles from './FolderField.module.css';
import { Row } from './Group.tsx';
import { Icon } from './Icon.tsx';
import { tooltipWhenCut } from './tooltip.ts';

interface FolderFieldProps {
  /** Empty until one is chosen. */
  folder: string;
  placeholder: string;
  chooseLabel: string;
  onChoose: () => void;
  disabled?: boolean;
  autoFocus?: boolean;
  /** Further buttons, beside the path. */
  children?: ReactNode;
}

/** A folder's path, and the button that chooses another. */
export function FolderField({
  folder,
  placeholder,
  chooseLabel,
  onChoose,
  children,
  ...button
}: FolderFieldProps) {
  return (
    <Row>
      <span className={styles.folder} data-chosen={folder !== ''} {...tooltipWhenCut}>
        <bdi>{folder || placeholder}</bdi>
      </span>
      {children}
      <Button {...button} onClick={onChoose}>
        <Icon shape={FolderOpen} />
        {chooseLabel}
      </Button>
    </Row>
  );
}
