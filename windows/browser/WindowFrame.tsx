import type { ReactNode } from 'react';
import styles from './WindowFrame.module.css';

interface WindowFrameProps {
  /** The viewer lies over everything below the toolbar. */
  isCovered?: boolean;
  toolbar: ReactNode;
  filterBar?: ReactNode;
  /** The side panels bring their own width and are left out while they are hidden. */
  folderPanel?: ReactNode;
  detailsPanel?: ReactNode;
  /** A strip above the status bar that takes no room while it is empty. */
  notice?: ReactNode;
  statusBar?: ReactNode;
  /** The pictures. */
  children?: ReactNode;
}

/** The layout of the main window. */
export function WindowFrame(regions: WindowFrameProps) {
  return (
    <div className={styles.frame} data-covered={regions.isCovered}>
      <header className={styles.toolbar}>{regions.toolbar}</header>
      {regions.filterBar}
      <div className={styles.work}>
        {regions.folderPanel}
        <main className={styles.content}>{regions.children}</main>
        {regions.detailsPanel}
      </div>
      {regions.notice}
      <footer className={styles.statusBar}>{regions.statusBar}</footer>
    </div>
  );
}
