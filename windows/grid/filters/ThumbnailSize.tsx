import { Grid2X2, Grid3X3 } from 'lucide-react';
import { uiStateRecord } from '../../../common/settings/uiState.ts';
import { useFileStore } from '../../state/index.ts';
import { Icon, tooltip } from '../../ui/index.ts';
import styles from './ThumbnailSize.module.css';

export function ThumbnailSize() {
  const size = Math.round(useFileStore(({ thumbSize }) => thumbSize));
  const label = `Thumbnail size: ${size}px`;
  return (
    <div className={styles.size}>
      <Icon shape={Grid3X3} />
      <input
        type="range"
        aria-label={label}
        min={uiStateRecord.fields.thumbSize.min}
        max={uiStateRecord.fields.thumbSize.max}
        value={size}
        onChange={(event) => useFileStore.getState().setThumbSize(event.target.valueAsNumber)}
        {...tooltip(label)}
      />
      <Icon shape={Grid2X2} />
    </div>
  );
}
