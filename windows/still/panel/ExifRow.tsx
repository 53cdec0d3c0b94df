import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { useI18n } from '../../i18n/index.ts';
import { formatCreationTimeForDisplay } from '../../state/index.ts';
import { ValueRow } from '../../ui/index.ts';
import styles from './ExifRow.module.css';
import { InfoHelpButton } from './InfoHelpButton.tsx';

interface ExifRowProps {
  label: string;
  value: string | number | null | undefined;
  /** For a value that the user has corrected, or one that is unknown. */
  tone?: 'corrected' | 'unknown';
  helpText?: string;
}

/** Not shown without a value. */
export function ExifRow({ label, value, tone, helpText }: ExifRowProps) {
  const { t } = useI18n();
  if (!value) return null;
  return (
    <ValueRow
      label={label}
      help={helpText && <InfoHelpButton title={helpText} ariaLabel={t('metadata.information', { label })} />}
    >
      <span className={styles.value} data-tone={tone}>
        {value}
      </span>
    </ValueRow>
  );
}

/** Always shown, so that a missing capture time is noticed. */
export function CaptureTimeRow({ label, metadata }: { label: string; metadata: FileMetadata | undefined }) {
  const time = formatCreationTimeForDisplay(metadata?.creationTime);
  if (!time) return <ExifRow label={label} value="------" tone="unknown" />;
  return (
    <ExifRow label={label} value={time} tone={metadata?.creationTimeOverridden ? 'corrected' : undefined} />
  );
}

/** Cameras write it with and without its unit. */
export function formatFocalLength35mm(text: string | null | undefined): string | null {
  const number = text?.replace(/\s*mm\s*$/i, '').trim();
  return number ? `${number} mm` : null;
}
