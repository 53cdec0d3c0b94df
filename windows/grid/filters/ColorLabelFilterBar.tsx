import { X } from 'lucide-react';
import type { CSSProperties } from 'react';
import { COLOR_LABELS } from '../../../common/library/colorLabels.ts';
import { useI18n } from '../../i18n/index.ts';
import { IconButton, tooltip } from '../../ui/index.ts';
import styles from './ColorLabelFilterBar.module.css';

interface ColorLabelFilterBarProps {
  selected: readonly number[];
  onToggle: (colorId: number) => void;
  onClear: () => void;
}

export function ColorLabelFilterBar({ selected, onToggle, onClear }: ColorLabelFilterBarProps) {
  const { t } = useI18n();
  const isActive = selected.length > 0;
  return (
    <div className={styles.labels} data-active={isActive}>
      {COLOR_LABELS.map(({ id, color, key, messageKey }) => (
        <button
          key={id}
          type="button"
          className={styles.label}
          aria-label={t(messageKey)}
          aria-pressed={selected.includes(id)}
          style={{ '--label': color } as CSSProperties}
          onClick={() => onToggle(id)}
          {...tooltip(`${t(messageKey)} (${key})`)}
        />
      ))}
      <IconButton
        icon={X}
        label={t('filters.clearColor')}
        style={{ visibility: isActive ? 'visible' : 'hidden' }}
        onClick={onClear}
      />
    </div>
  );
}
