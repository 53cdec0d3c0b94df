import { useState } from 'react';
import { useI18n } from '../../i18n/index.ts';
import { useFileStore } from '../../state/index.ts';
import { Button, Dialog, ProgressRing } from '../../ui/index.ts';
import styles from './GpxImportModal.module.css';
import { MatchReview } from './MatchReview.tsx';
import { DEFAULT_TOLERANCE, readOffset, readTolerance } from './matchTexts.ts';
import { ScopeChoice } from './ScopeChoice.tsx';
import { SecondsField } from './SecondsField.tsx';
import { offeredScopes, type Scope } from './scopes.ts';
import { useGpxImport } from './useGpxImport.ts';

/** Geotags photos from a GPX track by their capture times. The files themselves aren't changed. */
export function GpxImportModal({ onClose }: { onClose: () => void }) {
  const { t } = useI18n();
  const { preview, chosen, isPreviewing, isApplying, ...gpx } = useGpxImport(onClose);
  const activeFolder = useFileStore((state) => state.activeFolder);
  const selectedFiles = useFileStore((state) => state.selectedFiles);
  const scopes = offeredScopes({ activeFolder, selectedFiles });
  const [wantedScope, setWantedScope] = useState<Scope>();
  const [timeOffsetSeconds, setTimeOffsetSeconds] = useState(0);
  const [toleranceSeconds, setToleranceSeconds] = useState(DEFAULT_TOLERANCE);

  const scope = scopes.find((offered) => offered === wantedScope) ?? scopes[0] ?? 'all';

  const actions = (
    <>
      <p className={styles.hint}>{t('gpx.removeHint')}</p>
      <Button onClick={onClose}>{t('common.close')}</Button>
      <Button kind="primary" disabled={chosen.size === 0 || isApplying} onClick={gpx.apply}>
        {isApplying ? t('gpx.applying') : t('gpx.applyCount', { count: chosen.size })}
      </Button>
    </>
  );
  return (
    <Dialog
      title={t('gpx.title')}
      closeLabel={t('common.close')}
      onClose={onClose}
      closesOutside
      isWide
      actions={actions}
    >
      <div className={styles.content}>
        <p className={styles.hint}>{t('gpx.existingGpsHint')}</p>

        <h3>{t('gpx.stepLoad')}</h3>
        <div className={styles.row}>
          <Button onClick={gpx.selectTrack} autoFocus>
            {t('gpx.select')}
          </Button>
          <span className={styles.path}>{gpx.gpxPath || t('common.noneSelected')}</span>
        </div>

        <h3>{t('gpx.stepScope')}</h3>
        <ScopeChoice scopes={scopes} scope={scope} onChoose={setWantedScope} />

        <h3>{t('gpx.stepTime')}</h3>
        <div className={styles.row}>
          <SecondsField
            label={t('gpx.timeOffset')}
            value={timeOffsetSeconds}
            read={readOffset}
            onChange={setTimeOffsetSeconds}
          />
          <SecondsField
            label={t('gpx.tolerance')}
            min={1}
            value={toleranceSeconds}
            read={readTolerance}
            onChange={setToleranceSeconds}
          />
        </div>

        <div className={styles.row}>
          <Button
            disabled={isPreviewing}
            onClick={() => gpx.showPreview({ scope, timeOffsetSeconds, toleranceSeconds })}
          >
            {isPreviewing ? t('gpx.previewing') : t('gpx.preview')}
          </Button>
          {isPreviewing && <ProgressRing label={t('gpx.previewing')} />}
          {preview && (
            <span role="status">
              {t('gpx.summary', {
                points: preview.trackPointCount,
                matched: preview.summary.matched,
                skipped: preview.summary.skippedExistingGps,
                unmatched: preview.summary.unmatched,
              })}
            </span>
          )}
        </div>
        {preview && <MatchReview preview={preview} chosen={chosen} onChoose={gpx.setChosen} />}
      </div>
    </Dialog>
  );
}
