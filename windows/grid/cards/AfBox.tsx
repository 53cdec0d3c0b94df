import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { afBox } from './afBox.ts';
import styles from './FileCard.module.css';

/** A frame around what the camera focused on. */
export function AfBox({ metadata: { afPoint, orientation } }: { metadata: FileMetadata }) {
  const box = afPoint && afBox(afPoint, orientation);
  if (!box) return null;
  const [left, top, width, height] = [box.left, box.top, box.width, box.height].map((share) => `${share}%`);
  return <div className={styles.afBox} style={{ left, top, width, height }} />;
}
