import { Pause, Play } from 'lucide-react';
import type { CSSProperties, ReactNode } from 'react';
import { formatTime } from '../../../common/video/clipTime.ts';
import { useI18n } from '../../i18n/index.ts';
import { mediaUrl } from '../../platform/index.ts';
import { IconButton, RangeInput, Row } from '../../ui/index.ts';
import styles from './ClipVideo.module.css';
import type { Playback } from './usePlayback.ts';

interface ClipVideoProps {
  filePath: string;
  playback: Playback;
  /** For the picture, with its controls. */
  style?: CSSProperties;
  /** What shows the picture in place of the video. */
  children?: ReactNode;
}

export function ClipVideo({ filePath, playback, style, children }: ClipVideoProps) {
  const { t } = useI18n();
  return (
    <div className={styles.stage}>
      <div className={styles.picture} style={style} hidden={playback.lacksPicture}>
        {children}
        <video
          {...playback.videoProps}
          src={mediaUrl(filePath)}
          // Lets a canvas read its pixels.
          crossOrigin="anonymous"
          preload="auto"
          controls
          controlsList="nodownload"
          muted
        />
      </div>
      {playback.lacksPicture && <p>{t('extract.noPreview')}</p>}
    </div>
  );
}

export function Transport({ playback, durationSec }: { playback: Playback; durationSec: number }) {
  const { t } = useI18n();
  const { isPlaying, lacksPicture, playhead, toggle, seek } = playback;
  return (
    <Row>
      <IconButton
        icon={isPlaying ? Pause : Play}
        label={t(isPlaying ? 'extract.pause' : 'extract.play')}
        disabled={lacksPicture}
        onClick={toggle}
      />
      {formatTime(playhead)}
      <RangeInput
        label={t('extract.position')}
        min={0}
        max={durationSec || 1}
        step={0.1}
        value={playhead}
        onChange={seek}
      />
      {formatTime(durationSec)}
    </Row>
  );
}
