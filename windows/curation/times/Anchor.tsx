import { nameOf } from '../../../common/base/paths.ts';
import { parseCreationTimeToEpochMs } from '../../../common/metadata/captureTime.ts';
import { type Translate, useI18n } from '../../i18n/index.ts';
import { formatCreationTimeForDisplay } from '../../state/index.ts';
import styles from './Anchor.module.css';

interface AnchorProps {
  filePath: string;
  time: string | null | undefined;
  isCorrected: boolean;
  /** How many files are selected, and how many of them have a capture time. */
  count: number;
  timedCount: number;
}

/** The file whose right time the user knows, and what its new time means for the others. */
export function Anchor({ filePath, time, isCorrected, count, timedCount }: AnchorProps) {
  const { t } = useI18n();
  return (
    <div className={styles.anchor}>
      <dl>
        <dt>{t('time.anchor')}</dt>
        <dd>{nameOf(filePath)}</dd>
        <dt>{t('time.current')}</dt>
        <dd data-corrected={isCorrected}>{formatCreationTimeForDisplay(time) ?? '------'}</dd>
      </dl>
      {count > 1 && <p>{explainShift(t, time, count, timedCount)}</p>}
    </div>
  );
}

function explainShift(t: Translate, time: string | null | undefined, count: number, timedCount: number) {
  if (parseCreationTimeToEpochMs(time) === null) return t('time.noAnchorTime');
  return timedCount === count
    ? t('time.shiftAll', { count })
    : t('time.shiftPartial', { eligible: timedCount, missing: count - timedCount });
}
