import type { GpxImportPreview } from '../../../common/metadata/gpx.ts';
import { useI18n } from '../../i18n/index.ts';
import { Button, Counts } from '../../ui/index.ts';
import styles from './MatchReview.module.css';
import { MatchTable } from './MatchTable.tsx';
import { matchedPaths } from './matches.ts';

interface MatchReviewProps {
  preview: GpxImportPreview;
  /** File paths. */
  chosen: ReadonlySet<string>;
  onChoose: (chosen: ReadonlySet<string>) => void;
}

/** Lists each photo's match on the track. The user chooses which positions to keep. */
export function MatchReview({ preview, chosen, onChoose }: MatchReviewProps) {
  const { t } = useI18n();
  const { matched, skippedExistingGps, missingCaptureTime, unmatched } = preview.summary;
  const isAllChosen = chosen.size === matched;
  const counts = [
    { label: t('gpx.matched'), count: matched },
    { label: t('gpx.selected'), count: chosen.size },
    { label: t('gpx.existingSkipped'), count: skippedExistingGps },
    { label: t('gpx.missingOrUnmatched'), count: missingCaptureTime + unmatched },
  ];

  return (
    <>
      <div className={styles.counts}>
        <Counts counts={counts} />
      </div>
      <div className={styles.heading}>
        <h3>{t('gpx.stepReview')}</h3>
        {matched > 0 && (
          <Button onClick={() => onChoose(new Set(isAllChosen ? [] : matchedPaths(preview)))}>
            {t(isAllChosen ? 'gpx.clearMatches' : 'gpx.selectMatches')}
          </Button>
        )}
      </div>
      <MatchTable rows={preview.rows} chosen={chosen} onChoose={onChoose} />
    </>
  );
}
