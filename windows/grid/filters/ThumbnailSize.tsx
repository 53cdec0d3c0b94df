import { Grid2X2, Grid3X3 } from 'lucide-react';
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
        min={120}
        max={400}
        value={size}
        onChange={(event) => useFileStore.getState().setThumbSize(event.target.valueAsNumber)}
        {...tooltip(label)}
      />
      <Icon shape={Grid2X2} />
    </div>
  );
}
