import { X } from 'lucide-react';
import { COLOR_LABELS } from '../../common/library/colorLabels.ts';
import { CustomTagBadges } from '../curation/index.ts';
import { useI18n } from '../i18n/index.ts';
import { isSecondaryWindow, useFileStore } from '../state/index.ts';
import { RatingStars, SidebarToggleButton } from '../still/index.ts';
import { Button, IconButton, tooltip } from '../ui/index.ts';
import styles from './StillPreview.module.css';
import { canUseStill, closeViewer, openEditor, viewerContext } from './viewerCommands.ts';
import type { ShownStill } from './viewerStore.ts';

export function TopBar({ still }: { still: ShownStill }) {
  const { t } = useI18n();
  const isUsable = useFileStore(() => canUseStill(viewerContext()));
  return (
    <div className={`quiet-pro-preview-hud ${styles.topBar}`}>
      <PanelToggles />
      <div className={styles.group}>
        <Marks path={still.path} />
        {!still.failure && isUsable && (
          <Button {...tooltip(t('preview.editMode'))} onClick={openEditor}>
            {t('preview.edit')}
          </Button>
        )}
        {!isSecondaryWindow() && <IconButton icon={X} label={t('preview.closeEsc')} onClick={closeViewer} />}
      </div>
    </div>
  );
}

function PanelToggles() {
  const { t } = useI18n();
  const { togglePreviewFilmstrip, togglePreviewRightPanel } = useFileStore.getState();
  return (
    <div className={styles.group}>
      <SidebarToggleButton
        side="bottom"
        active={useFileStore(({ showPreviewFilmstrip }) => showPreviewFilmstrip)}
        title={t('preview.filmstrip')}
        onClick={togglePreviewFilmstrip}
      />
      <SidebarToggleButton
        side="right"
        active={useFileStore(({ showPreviewRightPanel }) => showPreviewRightPanel)}
        title={t('preview.exifPanel')}
        onClick={togglePreviewRightPanel}
      />
    </div>
  );
}

function Marks({ path }: { path: string }) {
  const { t } = useI18n();
  const tagIds = useFileStore(({ fileCustomTags }) => fileCustomTags.get(path));
  const tagSettings = useFileStore(({ customTagSettings }) => customTagSettings);
  const labelId = useFileStore(({ fileColorLabels }) => fileColorLabels.get(path));
  const label = COLOR_LABELS.find(({ id }) => id === labelId);
  return (
    <div className={styles.marks}>
      {tagIds && <CustomTagBadges tagIds={tagIds} settings={tagSettings} />}
      {label && (
        <span
          className={styles.colorLabel}
          style={{ background: label.color }}
          {...tooltip(t(label.messageKey))}
        />
      )}
      <RatingStars filePath={path} />
    </div>
  );
}
