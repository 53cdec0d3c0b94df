import styles from './ScrubFrame.module.css';

interface ScrubFrameProps {
  frames: readonly string[];
  place: number;
}

/** A moment of a clip, over its picture. */
export function ScrubFrame({ frames, place }: ScrubFrameProps) {
  return (
    <div className={styles.frame}>
      <img src={frames[place]} alt="" draggable={false} />
      <div className={styles.progress} style={{ width: `${((place + 1) / frames.length) * 100}%` }} />
    </div>
  );
}
