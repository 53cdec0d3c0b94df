import { Info } from 'lucide-react';
import { useI18n } from '../../i18n/index.ts';
import { getFocusDistanceHelpText } from '../../state/index.ts';
import { IconButton, Popover, tooltip } from '../../ui/index.ts';
import styles from './FocusDistanceHelp.module.css';

const HELP_ID = 'focus-distance-help';

/** Explains how far the recorded focus distances can be trusted. */
export function FocusDistanceHelp() {
  const { t, language } = useI18n();
  const label = t('metadata.information', { label: t('metadata.focusDistance') });
  const help = getFocusDistanceHelpText(language);
  return (
    <span className={styles.help}>
      <IconButton icon={Info} label={label} popoverTarget={HELP_ID} {...tooltip(help)} />
      <Popover id={HELP_ID} label={label} width={320} align="end">
        {help}
      </Popover>
    </span>
  );
}
