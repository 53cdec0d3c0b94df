import type { ReactNode } from 'react';
import { isAppleDesktop } from '../platform/index.ts';
import { AppIcon } from './AppIcon.tsx';
import styles from './Toolbar.module.css';

interface TitleBarProps {
  iconSize: number;
  /** The buttons on either side of the name. */
  start?: ReactNode;
  end?: ReactNode;
}

/** The bar across the top, by which the window is dragged. */
export function TitleBar({ iconSize, start, end }: TitleBarProps) {
  return (
    <div className={styles.toolbar} data-mac={isAppleDesktop()}>
      <div className={styles.name}>
        <AppIcon size={iconSize} />
        Kivo Mediascope
      </div>
      {start}
      <div className={styles.space} />
      {end}
    </div>
  );
}
