import { PanelLeft, PanelRight } from 'lucide-react';
import { useI18n } from '../i18n/index.ts';
import { IconButton } from '../ui/index.ts';
import { AppIcon } from './AppIcon.tsx';
import styles from './Toolbar.module.css';
import type { SidePanels } from './useSidePanels.ts';

/** The bar across the top, by which the window is dragged. */
export function Toolbar({ showsFolders, showsDetails, toggleFolders, toggleDetails }: SidePanels) {
  const { t } = useI18n();
  return (
    <div className={styles.toolbar}>
      <div className={styles.name}>
        <AppIcon size={24} />
        Kivo Mediascope
      </div>
      <IconButton
        icon={PanelLeft}
        label={t('toolbar.folderPanel')}
        isOn={showsFolders}
        onClick={toggleFolders}
      />
      <div className={styles.space} />
      <IconButton
        icon={PanelRight}
        label={t('toolbar.detailsPanel')}
        isOn={showsDetails}
        onClick={toggleDetails}
      />
    </div>
  );
}
