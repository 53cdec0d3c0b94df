import type { MediaType } from '../../../common/library/mediaFile.ts';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { useI18n } from '../../i18n/index.ts';
import { Section, ValueRow } from '../../ui/index.ts';
import { AfPointRow } from './AfPointRow.tsx';
import styles from './DetailSections.module.css';
import { shownSections } from './detailTable.ts';
import { FocusDistanceHelp } from './FocusDistanceHelp.tsx';

export function DetailSections({ metadata, mediaType }: { metadata: FileMetadata; mediaType: MediaType }) {
  const { t } = useI18n();
  return shownSections(metadata, mediaType, t).map(({ title, rows }) => (
    <Section key={title} title={t(title)}>
      {rows.map(({ label, value, tone }) => (
        <ValueRow key={label} label={t(label)}>
          {label === 'metadata.focusDistance' && <FocusDistanceHelp />}
          <span className={styles.value} data-tone={tone}>
            {value}
          </span>
        </ValueRow>
      ))}
      {title === 'metadata.camera' && metadata.afPoint && <AfPointRow afPoint={metadata.afPoint} />}
      {title === 'metadata.file' && <p className={styles.path}>{metadata.filePath}</p>}
    </Section>
  ));
}
