import type { MediaType } from '../../../common/library/mediaFile.ts';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { useI18n } from '../../i18n/index.ts';
import { getFocusDistanceHelpText } from '../../state/index.ts';
import { ExifRow } from '../../still/index.ts';
import { Section } from '../../ui/index.ts';
import { AfPointRow } from './AfPointRow.tsx';
import styles from './DetailSections.module.css';
import { shownSections } from './detailTable.ts';

export function DetailSections({ metadata, mediaType }: { metadata: FileMetadata; mediaType: MediaType }) {
  const { t, language } = useI18n();
  return shownSections(metadata, mediaType, t).map(({ title, rows }) => (
    <Section key={title} title={t(title)}>
      {rows.map(({ label, value, tone }) => (
        <ExifRow
          key={label}
          label={t(label)}
          value={value}
          tone={tone}
          helpText={label === 'metadata.focusDistance' ? getFocusDistanceHelpText(language) : undefined}
        />
      ))}
      {title === 'metadata.camera' && metadata.afPoint && <AfPointRow afPoint={metadata.afPoint} />}
      {title === 'metadata.file' && <p className={styles.path}>{metadata.filePath}</p>}
    </Section>
  ));
}
