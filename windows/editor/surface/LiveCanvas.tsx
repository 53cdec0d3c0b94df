import styles from './LiveCanvas.module.css';
import { startLiveSurface } from './liveSurface.ts';

const mountSurface = (host: HTMLDivElement) => startLiveSurface(host);

/** Fills its parent, which has the fitted picture's size and carries the zoom and the pan. */
export function LiveCanvas() {
  return <div ref={mountSurface} className={styles.host} />;
}
