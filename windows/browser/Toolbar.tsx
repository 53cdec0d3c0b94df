import { Funnel, PanelLeft, PanelRight } from 'lucide-react';
import { CustomTagPaletteToggle } from '../curation/index.ts';
import { useI18n } from '../i18n/index.ts';
import { hasActiveFilters, inBackground, useFileStore } from '../state/index.ts';
import { IconButton, tooltip } from '../ui/index.ts';
import { AppIcon } from './AppIcon.tsx';
import { chooseFolders } from './folders/index.ts';
import styles from './Toolbar.module.css';
import { WorkspaceCycleButton } from './workspaces/index.ts';

/** The bar across the top, by which the window is dragged. Over a viewer it holds nothing but the name. */
export function Toolbar() {
  const isViewerOpen = useFileStore(({ stillPreviewPath }) => stillPreviewPath !== null);
  return (
    <div className={styles.toolbar}>
      <div className={styles.name}>
        <AppIcon size={24} />
        Kivo Mediascope
      </div>
      {!isViewerOpen && (
        <>
          <FolderPanelButton />
          <FilterBarButton />
          <div className={styles.space} />
          <CustomTagPaletteToggle />
          <WorkspaceCycleButton />
          <DetailsPanelButton />
        </>
      )}
    </div>
  );
}

function FolderPanelButton() {
  const { t } = useI18n();
  const isShown = useFileStore(({ showFolderPanel }) => showFolderPanel);
  const press = () => {
    const { toggleFolderPanel, currentFolders } = useFileStore.getState();
    toggleFolderPanel();
    // In an empty library, opening the panel also asks for the first folder.
    if (!isShown && currentFolders.length === 0) inBackground(chooseFolders());
  };
  return (
    <IconButton
      icon={PanelLeft}
      label={t('toolbar.folderPanel')}
      shortcut="Mod+F"
      isOn={isShown}
      onClick={press}
    />
  );
}

function FilterBarButton() {
  const { t } = useI18n();
  const hasFolders = useFileStore(({ currentFolders }) => currentFolders.length > 0);
  const isExpanded = useFileStore(({ filterBarExpanded }) => filterBarExpanded);
  const isFiltered = useFileStore(({ filters }) => hasActiveFilters(filters));
  if (!hasFolders) return null;

  const hint = isFiltered ? t('filters.activeHidden') : t('filters.expandPanel');
  return (
    <span className={styles.filters} data-hides-filters={isFiltered && !isExpanded}>
      <IconButton
        icon={Funnel}
        label={t('filters.panelTitle')}
        {...tooltip(isExpanded ? t('filters.collapsePanel') : hint)}
        isOn={isExpanded}
        onClick={() => useFileStore.getState().setFilterBarExpanded(!isExpanded)}
      />
    </span>
  );
}

function DetailsPanelButton() {
  const { t } = useI18n();
  const isShown = useFileStore(({ showMetaPanel }) => showMetaPanel);
  return (
    <IconButton
      icon={PanelRight}
      label={t('toolbar.detailsPanel')}
      shortcut="Mod+P"
      isOn={isShown}
      onClick={() => useFileStore.getState().toggleMetaPanel()}
    />
  );
}
