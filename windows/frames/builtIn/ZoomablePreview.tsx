import {
  type Dispatch,
  type PointerEvent,
  type SetStateAction,
  useCallback,
  useId,
  useRef,
  useState,
} from 'react';
import type { ColorAdjustments } from '../../../common/video/frameExtraction.ts';
import { useI18n } from '../../i18n/index.ts';
import type { Screen } from '../../player/index.ts';
import { Button, RangeInput, Row, wheelStep } from '../../ui/index.ts';
import { ClipVideo, Transport } from '../controls/ClipVideo.tsx';
import type { Playback } from '../controls/usePlayback.ts';
import { isNeutral } from '../extractRequests.ts';
import type { Clip } from '../useClip.ts';
import { SliderFilter } from './SliderFilter.tsx';
import styles from './ZoomablePreview.module.css';
import { afterWheel, MAX_ZOOM, WHOLE_PICTURE, withZoom, type ZoomView } from './zoomView.ts';

interface ZoomablePreviewProps {
  clip: Clip;
  playback: Playback;
  screen: Screen | undefined;
  color: ColorAdjustments;
}

/** The clip as its stills will look, near enough to judge the focus. */
export function ZoomablePreview({ clip, playback, screen, color }: ZoomablePreviewProps) {
  const { t } = useI18n();
  const [view, setView] = useState(WHOLE_PICTURE);
  const gestures = useZoomGestures(view, setView);
  const { zoom, pan } = view;
  const filterId = useId();
  const style = {
    transform: `translate(${pan.x}px, ${pan.y}px) scale(${zoom})`,
    filter: isNeutral(color) ? undefined : `url(#${filterId})`,
  };
  return (
    <div className={styles.preview}>
      <SliderFilter id={filterId} color={color} />
      <div className={styles.area} data-zoomed={zoom > 1} {...gestures}>
        <ClipVideo filePath={clip.file.filePath} playback={playback} style={style}>
          {screen && <div ref={screen.showIn} />}
        </ClipVideo>
      </div>
      <Transport playback={playback} durationSec={clip.timing.durationSec} />
      <Row>
        {t('extract.zoom')}
        <RangeInput
          label={t('extract.zoom')}
          min={1}
          max={MAX_ZOOM}
          step={0.1}
          value={zoom}
          onChange={(next) => setView(withZoom(view, next))}
        />
        {`${zoom.toFixed(1)}x`}
        <span className={styles.reset} data-shown={zoom > 1}>
          <Button onClick={() => setView(WHOLE_PICTURE)}>{t('common.reset')}</Button>
        </span>
      </Row>
    </div>
  );
}

function useZoomGestures({ zoom, pan }: ZoomView, setView: Dispatch<SetStateAction<ZoomView>>) {
  /** The pointer's place less the pan, while the picture is dragged. */
  const grip = useRef<ZoomView['pan']>(null);
  const letGo = () => {
    grip.current = null;
  };
  // React's own wheel listeners can't keep the dialog from scrolling.
  const ref = useCallback(
    (area: HTMLDivElement) => {
      const zoomByWheel = (event: WheelEvent) => {
        event.preventDefault();
        const step = wheelStep(event);
        const { left, top } = area.getBoundingClientRect();
        const pointer = { x: event.clientX - left, y: event.clientY - top };
        if (step !== 0) setView((view) => afterWheel(view, step, pointer));
      };
      area.addEventListener('wheel', zoomByWheel, { passive: false });
      return () => area.removeEventListener('wheel', zoomByWheel);
    },
    [setView],
  );
  return {
    ref,
    onPointerDown({ button, clientX, clientY }: PointerEvent) {
      if (button === 0 && zoom > 1) grip.current = { x: clientX - pan.x, y: clientY - pan.y };
    },
    onPointerMove({ clientX, clientY }: PointerEvent) {
      if (grip.current && zoom > 1)
        setView({ zoom, pan: { x: clientX - grip.current.x, y: clientY - grip.current.y } });
    },
    onPointerUp: letGo,
    onPointerLeave: letGo,
  };
}
