import { Funnel, PanelLeft, PanelRight } from 'lucide-react';
import { CustomTagPaletteToggle } from '../curation/index.ts';
import { useI18n } from '../i18n/index.ts';
import { RemoteWebButton } from '../remote/index.ts';
import { hasActiveFilters, inBackground, useFileStore } from '../state/index.ts';
import { IconButton, tooltip } from '../ui/index.ts';
import { ExportStatus } from './details/index.ts';
import { chooseFolders } from './folders/index.ts';
import { TitleBar } from './TitleBar.tsx';
import styles from './Toolbar.module.css';
import { WorkspaceCycleButton } from './workspaces/index.ts';

/** Over a viewer the bar holds nothing but the name, and an export that is under way. */
export function Toolbar() {
  const isViewerOpen = useFileStore(({ stillPreviewPath }) => stillPreviewPath !== null);
  if (isViewerOpen) return <TitleBar iconSize={24} end={<ExportStatus />} />;
  return (
    <TitleBar
      iconSize={24}
      start={
        <>
          <FolderPanelButton />
          <FilterBarButton />
        </>
      }
      end={
        <>
          <CustomTagPaletteToggle />
          <RemoteWebButton />
          <WorkspaceCycleButton />
          <DetailsPanelButton />
        </>
      }
    />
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
