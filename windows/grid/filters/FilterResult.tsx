import { runOnSelection } from '../../commands/index.ts';
import { useI18n } from '../../i18n/index.ts';
import { getFilteredAndSortedFiles, hasActiveFilters, useFileStore } from '../../state/index.ts';
import { Button, tooltip } from '../../ui/index.ts';
import styles from './FilterResult.module.css';
import { clearFilters } from './filterCommands.ts';

/** How many files pass the filters, with a button that clears them. */
export function FilterResult() {
  const { t } = useI18n();
  const isFiltered = useFileStore(({ filters }) => hasActiveFilters(filters));
  const shownCount = useFileStore((store) => getFilteredAndSortedFiles(store).length);
  const fileCount = useFileStore(({ files }) => files.length);
  const foundByAi = useFileStore(({ filters }) => filters.aiClipPaths?.length);
  const progress = useFileStore(({ metadataProgress }) => Math.round(metadataProgress * 100));
  const isLoading = useFileStore(({ metadataProgress }) => metadataProgress > 0 && metadataProgress < 1);
  return (
    <div className={styles.result}>
      {isLoading && (
        <span className={styles.progress}>{t('filters.loadingMetadata', { percent: progress })}</span>
      )}
      {foundByAi !== undefined && (
        <Button onClick={() => useFileStore.getState().setAiClipPaths(null)}>
          {t('filters.aiClips', { count: foundByAi })}
        </Button>
      )}
      {isFiltered && (
        <output className={styles.count}>
          {shownCount} / {fileCount}
        </output>
      )}
      <Button
        data-idle={!isFiltered}
        onClick={() => runOnSelection(clearFilters)}
        {...tooltip(t('filters.clearAll'))}
      >
        {t('filters.clear')}
      </Button>
    </div>
  );
}
