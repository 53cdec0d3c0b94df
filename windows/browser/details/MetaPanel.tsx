import { Info } from 'lucide-react';
import { CritiqueBlock } from '../../critique/index.ts';
import { useI18n } from '../../i18n/index.ts';
import { type DisplayFileEntry, useFileStore } from '../../state/index.ts';
import { EmptyState, ProgressRing } from '../../ui/index.ts';
import { CopyableText } from './CopyableText.tsx';
import { DetailSections } from './DetailSections.tsx';
import { FileHeading } from './FileHeading.tsx';
import styles from './MetaPanel.module.css';
import { NoDetails } from './NoDetails.tsx';
import { hasReadableMetadata, recordOf } from './records.ts';
import { useShownFile } from './useShownFile.ts';

/** All that is known of the selected file. It fills the column that it stands in. */
export function MetaPanel() {
  const { t } = useI18n();
  const file = useShownFile();
  return (
    <div className={styles.panel}>
      {file ? (
        <CopyableText>
          <FileHeading file={file} />
          <Details file={file} />
        </CopyableText>
      ) : (
        <EmptyState icon={Info} title={t('metadata.selectFile')} />
      )}
      {file?.mediaType === 'still' && <Critique filePath={file.filePath} />}
    </div>
  );
}

/**
 * The viewer can add a critique. So the block is taken away while the viewer covers it, and loads its critiques anew.
 */
function Critique({ filePath }: { filePath: string }) {
  const isViewerOpen = useFileStore(({ stillPreviewPath }) => stillPreviewPath !== null);
  return (
    <div className={styles.critique}>
      {!isViewerOpen && <CritiqueBlock filePath={filePath} allowCreation={false} />}
    </div>
  );
}

function Details({ file }: { file: DisplayFileEntry }) {
  const metadata = useFileStore((state) => recordOf(state, file));
  const isLoading = useFileStore((state) => state.metadataLoading);
  if (hasReadableMetadata(metadata)) return <DetailSections metadata={metadata} mediaType={file.mediaType} />;
  return isLoading ? <Loading /> : <NoDetails file={file} />;
}

function Loading() {
  const { t } = useI18n();
  const text = t('metadata.loading');
  return (
    <p className={styles.loading}>
      <ProgressRing label={text} />
      {text}
    </p>
  );
}
