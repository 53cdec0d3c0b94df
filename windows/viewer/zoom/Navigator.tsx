import type { MouseEvent } from 'react';
import { PictureCanvas } from '../picture/PictureCanvas.tsx';
import { useStillGeometry } from '../stillGeometry.ts';
import { useViewerStore } from '../viewerStore.ts';
import styles from './Zoom.module.css';
import { isZoomed, panCentring, visiblePart } from './zoom.ts';
import { useView } from './zoomActions.ts';

const HEIGHT = 120;
/** A panorama is drawn lower, so that it fits the sidebar. */
const MAX_WIDTH = 232;

/** The whole picture, with the part that is in view. A click moves there. */
export function Navigator() {
  const picture = useViewerStore(({ still }) => still?.picture);
  const area = useViewerStore((viewer) => viewer.area);
  const { layout } = useStillGeometry();
  const view = useView();
  if (!isZoomed(view.zoom)) return null;
  // Its room is kept while the next still loads.
  if (!picture || !layout || !area) return <div className={styles.navigatorRoom} />;

  const scale = Math.min(HEIGHT / layout.displaySize.h, MAX_WIDTH / layout.displaySize.w);
  const w = Math.round(layout.displaySize.w * scale);
  const h = Math.round(layout.displaySize.h * scale);
  const part = visiblePart(view, layout, area);
  const moveThere = ({ clientX, clientY, currentTarget }: MouseEvent) => {
    const { left, top } = currentTarget.getBoundingClientRect();
    const point = { x: (clientX - left) / w, y: (clientY - top) / h };
    useViewerStore.setState({ pan: panCentring(point, layout, view.zoom), isEased: true });
  };
  return (
    <div className={styles.navigatorRoom}>
      <div className={styles.navigator} data-navigator aria-hidden onClick={moveThere}>
        <PictureCanvas picture={picture} size={{ w, h }} box={{ x: 0, y: 0, w, h }} />
        <div
          className={styles.visiblePart}
          style={{ left: part.x * w, top: part.y * h, width: part.w * w, height: part.h * h }}
        />
      </div>
    </div>
  );
}
