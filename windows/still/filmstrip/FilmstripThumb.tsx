import { Check } from 'lucide-react';
import { type MouseEvent, memo } from 'react';
import { thumbOrientationStyle } from '../../../common/metadata/orientation.ts';
import { type DisplayFileEntry, useFileStore, useThumbnail } from '../../state/index.ts';
import { ThumbnailImage, tooltip } from '../../ui/index.ts';
import badges from '../badges/Badge.module.css';
import { VARIANT_TONES } from '../badges/badgeTones.ts';
import { StackButton } from '../badges/StackButton.tsx';
import styles from './FilmstripThumb.module.css';

export type ItemHandler = (path: string, event: MouseEvent) => void;

interface FilmstripThumbProps {
  file: DisplayFileEntry;
  isActive: boolean;
  isSelected: boolean;
  rating: number;
  thumbH: number;
  thumbW: number;
  onPick: ItemHandler;
  onContextMenuFile: ItemHandler | undefined;
}

export const FilmstripThumb = memo(function FilmstripThumb(props: FilmstripThumbProps) {
  const { file, isActive, isSelected, rating, thumbH, thumbW, onPick, onContextMenuFile } = props;
  const { filePath, fileName, stackInfo, editVariant } = file;
  return (
    <div className={styles.item} style={{ width: thumbW }}>
      <button
        type="button"
        // The arrow keys walk through the files; Tab would take thousands of presses.
        tabIndex={-1}
        className={styles.pick}
        data-path={filePath}
        data-current={isActive}
        data-selected={isSelected}
        aria-current={isActive}
        aria-pressed={isSelected}
        {...tooltip(fileName)}
        onClick={(event) => onPick(filePath, event)}
        onContextMenu={(event) => onContextMenuFile?.(filePath, event)}
      >
        <span className={styles.picture} style={{ height: thumbH }}>
          <Thumbnail file={file} width={thumbW} height={thumbH} />
          {editVariant && (
            <span
              className={`${badges.badge} ${styles.variant}`}
              data-tone={VARIANT_TONES[editVariant.color]}
              {...tooltip(`Edit Variant: ${editVariant.label}`)}
            />
          )}
          {isSelected && <Check className={styles.check} strokeWidth={3.5} aria-hidden />}
        </span>
        <span className={styles.caption}>
          <span className={styles.name}>{fileName}</span>
          {rating > 0 && <span className={styles.rating}>{rating}★</span>}
        </span>
      </button>
      {stackInfo && <StackButton stack={stackInfo} />}
    </div>
  );
});

function Thumbnail({ file, width, height }: { file: DisplayFileEntry; width: number; height: number }) {
  const sourcePath = file.editVariant?.originalFilePath ?? file.filePath;
  const { thumbnail, preRotated } = useThumbnail(sourcePath);
  const orientation = useFileStore(({ fileMetadataMap }) => fileMetadataMap.get(sourcePath)?.orientation);
  if (!thumbnail) return '—';

  const turn = file.mediaType === 'still' ? thumbOrientationStyle(orientation, preRotated) : undefined;
  const box = turn?.isLying ? { width: height, height: width } : { width, height };
  return <ThumbnailImage src={thumbnail} style={{ ...box, transform: turn?.transform }} />;
}
