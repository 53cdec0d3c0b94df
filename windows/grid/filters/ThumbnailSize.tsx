import { Grid2X2, Grid3X3 } from 'lucide-react';
import { uiStateRecord } from '../../../common/settings/uiState.ts';
import { useFileStore } from '../../state/index.ts';
import { Icon, RangeInput } from '../../ui/index.ts';
import styles from './ThumbnailSize.module.css';

export function ThumbnailSize() {
  const size = Math.round(useFileStore(({ thumbSize }) => thumbSize));
  return (
    <div className={styles.size}>
      <Icon shape={Grid3X3} />
      <RangeInput
        label={`Thumbnail size: ${size}px`}
        min={uiStateRecord.fields.thumbSize.min}
        max={uiStateRecord.fields.thumbSize.max}
        value={size}
        onChange={useFileStore.getState().setThumbSize}
      />
      <Icon shape={Grid2X2} />
    </div>
  );
}
