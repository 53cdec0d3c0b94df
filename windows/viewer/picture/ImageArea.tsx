import { ImageOff } from 'lucide-react';
import { useLayoutEffect, useState } from 'react';
import { nameOf } from '../../../common/base/paths.ts';
import { markResponseTrace } from '../../edit/index.ts';
import { type MessageKey, useI18n } from '../../i18n/index.ts';
import { isSecondaryWindow, useDisplayName, useThumbnail } from '../../state/index.ts';
import { Button, EmptyState, ProgressRing, useElementSize } from '../../ui/index.ts';
import { useShownMetadata } from '../stillGeometry.ts';
import { closeViewer } from '../viewerCommands.ts';
import { type ShownStill, useViewerStore } from '../viewerStore.ts';
import { useZoomGestures } from '../zoom/useZoomGestures.ts';
import { isZoomed } from '../zoom/zoom.ts';
import { applyFirstZoom } from '../zoom/zoomActions.ts';
import styles from './ImageArea.module.css';
import { ZoomedPicture } from './ZoomedPicture.tsx';

export function ImageArea({ still }: { still: ShownStill }) {
  const [element, setElement] = useState<HTMLElement | null>(null);
  const canPan = useViewerStore(({ zoom }) => isZoomed(zoom));
  const { isDragging, listeners } = useZoomGestures();
  useMeasuredArea(element);
  const { picture, failure } = still;
  const name = useDisplayName(still.path);
  return (
    <div
      ref={setElement}
      className={styles.area}
      data-can-pan={canPan}
      data-dragging={isDragging}
      {...listeners}
    >
      {picture && <ZoomedPicture picture={picture} name={name} />}
      {failure && <Unavailable failure={failure} name={nameOf(still.sourcePath)} />}
      {!picture && !failure && <Loading still={still} />}
    </div>
  );
}

function useMeasuredArea(element: HTMLElement | null): void {
  const { width, height } = useElementSize(element);
  useLayoutEffect(() => {
    if (width === 0) return;
    const measure = () => {
      useViewerStore.setState({ area: { w: width, h: height }, pixelRatio: devicePixelRatio || 1 });
      applyFirstZoom();
    };
    measure();
    // Also reported when the window comes onto a display with other pixels.
    window.addEventListener('resize', measure);
    return () => window.removeEventListener('resize', measure);
  }, [width, height]);
}

function Loading({ still: { path, sourcePath } }: { still: ShownStill }) {
  const { t } = useI18n();
  const name = useDisplayName(path);
  const { thumbnail, preRotated } = useThumbnail(sourcePath);
  const isUpright = useShownMetadata()?.orientation === 1 || preRotated;
  const label = t('common.loading');
  const progress = (
    <>
      <ProgressRing label={label} />
      {label}
    </>
  );
  if (!thumbnail || !isUpright)
    return (
      <div className={styles.waiting}>
        <p>{progress}</p>
        <CloseButton />
      </div>
    );
  return (
    <>
      <img
        // A new element, since an old one would show the last thumbnail until this one is there.
        key={thumbnail}
        className={styles.thumbnail}
        src={thumbnail}
        alt={name}
        draggable={false}
        onLoad={() => markResponseTrace('preview', path, 'first-display', { source: 'thumbnail' })}
      />
      <p className={styles.pill}>{progress}</p>
    </>
  );
}

const REASONS = {
  missing: 'preview.fileMissing',
  silent: 'preview.diskSilent',
  noPreview: 'preview.fileWithoutPreview',
  tooLarge: 'preview.fileTooLarge',
  unsupported: 'preview.fileUnsupported',
  damaged: 'preview.fileDamaged',
  slow: 'preview.fileSlow',
} as const satisfies Record<NonNullable<ShownStill['failure']>, MessageKey>;

function Unavailable({ failure, name }: { failure: keyof typeof REASONS; name: string }) {
  const { t } = useI18n();
  return (
    <EmptyState icon={ImageOff} title={t('preview.unavailable')} hint={t(REASONS[failure], { name })}>
      <CloseButton />
    </EmptyState>
  );
}

function CloseButton() {
  const { t } = useI18n();
  return !isSecondaryWindow() && <Button onClick={closeViewer}>{t('preview.clickToClose')}</Button>;
}
