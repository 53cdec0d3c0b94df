import { X } from 'lucide-react';
import { COLOR_LABELS } from '../../../common/library/colorLabels.ts';
import { CritiqueBlock } from '../../critique/index.ts';
import { CustomTagBadges } from '../../curation/index.ts';
import { useI18n } from '../../i18n/index.ts';
import {
  formatFocusDistanceLabel,
  getFocusDistanceHelpText,
  useDisplayName,
  useFileStore,
} from '../../state/index.ts';
import { CaptureTimeRow, ExifRow, formatFocalLength35mm, RatingStars } from '../../still/index.ts';
import { IconButton, tooltip, tooltipWhenCut } from '../../ui/index.ts';
import { getEditedImageBuffer } from '../results/editedPictures.ts';
import { handleSetColorLabel } from '../session/actions.ts';
import { useEditor } from '../session/editorStore.ts';
import { filePathOf, sourcePathOf } from '../session/selectors.ts';
import { EditNavigator } from '../view/EditNavigator.tsx';
import styles from './InfoPanel.module.css';

/** The camera's data are those of the file; the marks are those of the open entry, which may be a variant of it. */
export function InfoPanel() {
  const { t } = useI18n();
  const path = useEditor(filePathOf);
  const name = useDisplayName(path);
  return (
    <aside className={`quiet-pro-edit-sidebar ${styles.panel}`}>
      <h2 className={styles.name} {...tooltipWhenCut}>
        {name}
      </h2>
      <div className={styles.sections}>
        <EditNavigator />
        <section>
          <h3>EXIF</h3>
          <ExifRows />
        </section>
        <section>
          <div className={styles.marks}>
            {t('edit.info.rating')}
            <RatingStars filePath={path} />
          </div>
          <ColorLabels path={path} />
          <Tags path={path} />
        </section>
        <CritiqueBlock filePath={path} defaultVariant="edited" getEditedImageBuffer={getEditedImageBuffer} />
      </div>
    </aside>
  );
}

function ExifRows() {
  const { t, language } = useI18n();
  const sourcePath = useEditor(sourcePathOf);
  const metadata = useFileStore(({ fileMetadataMap }) => fileMetadataMap.get(sourcePath)) ?? {};
  return (
    <>
      <ExifRow label={t('edit.info.camera')} value={metadata.cameraModel} />
      <ExifRow label={t('edit.info.lens')} value={metadata.lensModel} />
      <ExifRow label="ISO" value={metadata.iso} />
      <ExifRow label={t('edit.info.aperture')} value={metadata.aperture} />
      <ExifRow label={t('edit.info.shutter')} value={metadata.exposureTime} />
      <ExifRow label={t('edit.info.focalLength')} value={metadata.focalLength} />
      <ExifRow label="FL (35mm)" value={formatFocalLength35mm(metadata.focalLength35mm)} />
      <ExifRow
        label={t('edit.info.focusDistance')}
        value={formatFocusDistanceLabel(metadata)}
        helpText={getFocusDistanceHelpText(language)}
      />
      <ExifRow label="WB" value={metadata.whiteBalance} />
      <ExifRow label={t('edit.info.resolution')} value={metadata.resolution} />
      <ExifRow label={t('edit.info.format')} value={metadata.codec} />
      <ExifRow label={t('edit.info.size')} value={metadata.fileSizeFormatted} />
      <CaptureTimeRow label={t('edit.info.date')} metadata={metadata} />
    </>
  );
}

function ColorLabels({ path }: { path: string }) {
  const { t } = useI18n();
  const current = useFileStore(({ fileColorLabels }) => fileColorLabels.get(path));
  return (
    <div className={styles.marks}>
      {t('edit.info.color')}
      <div className={styles.swatches}>
        {COLOR_LABELS.map(({ id, color, key, messageKey }) => (
          <button
            key={id}
            type="button"
            className={styles.swatch}
            style={{ color }}
            aria-label={t(messageKey)}
            aria-pressed={id === current}
            {...tooltip(`${t(messageKey)} (${key})`)}
            onClick={() => handleSetColorLabel(id)}
          />
        ))}
        <IconButton icon={X} label={t('edit.info.clearColor')} onClick={() => handleSetColorLabel(0)} />
      </div>
    </div>
  );
}

function Tags({ path }: { path: string }) {
  const { t } = useI18n();
  const tagIds = useFileStore(({ fileCustomTags }) => fileCustomTags.get(path));
  const settings = useFileStore(({ customTagSettings }) => customTagSettings);
  if (!settings.enabled || !tagIds?.length) return null;
  return (
    <div className={styles.marks}>
      {t('edit.info.tags')}
      <CustomTagBadges tagIds={tagIds} settings={settings} />
    </div>
  );
}
