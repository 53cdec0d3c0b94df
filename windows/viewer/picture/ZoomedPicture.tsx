import { isEqual } from 'es-toolkit';
import type { Rectangle } from '../../../common/base/rectangle.ts';
import type { AfBox } from '../../../common/metadata/orientation.ts';
import { useFileStore } from '../../state/index.ts';
import { useStillGeometry } from '../stillGeometry.ts';
import { type ShownPicture, useViewerStore } from '../viewerStore.ts';
import { useEasedView } from '../zoom/useEasedView.ts';
import { pictureBox } from '../zoom/zoom.ts';
import { useView } from '../zoom/zoomActions.ts';
import styles from './ImageArea.module.css';
import { PictureCanvas } from './PictureCanvas.tsx';

export function useShowsAfPoint(): boolean {
  const showAfPoints = useFileStore((store) => store.showAfPoints);
  return useViewerStore(({ afSwitch }) => afSwitch ?? showAfPoints);
}

export function ZoomedPicture({ picture, name }: { picture: ShownPicture; name: string }) {
  const area = useViewerStore((viewer) => viewer.area);
  const isEased = useViewerStore((viewer) => viewer.isEased);
  const { layout, afBox } = useStillGeometry();
  const target = useView();
  const view = useEasedView(target, isEased);
  const showsAfPoint = useShowsAfPoint();
  if (!layout || !area) return null;

  const box = pictureBox(view, layout, area);
  return (
    <div
      className={styles.picture}
      role="img"
      aria-label={name}
      data-picture={picture.row ? 'edited' : 'original'}
    >
      <PictureCanvas picture={picture} size={area} box={box} isGliding={!isEqual(view, target)} />
      {showsAfPoint && afBox && <AfOverlay afBox={afBox} picture={box} />}
    </div>
  );
}

function AfOverlay({
  afBox: { nx, ny, nw, nh },
  picture: { x, y, w, h },
}: {
  afBox: AfBox;
  picture: Rectangle;
}) {
  const style = { left: x + (nx - nw / 2) * w, top: y + (ny - nh / 2) * h, width: nw * w, height: nh * h };
  return <div className={styles.afBox} data-af-box style={style} />;
}
