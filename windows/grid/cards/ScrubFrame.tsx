import styles from './ScrubFrame.module.css';

interface ScrubFrameProps {
  frames: readonly string[];
  frameIndex: number;
}

/** A moment of a clip, over its picture. */
export function ScrubFrame({ frames, frameIndex }: ScrubFrameProps) {
  return (
    <div className={styles.frame}>
      <img src={frames[frameIndex]} alt="" draggable={false} />
      <div className={styles.progress} style={{ width: `${((frameIndex + 1) / frames.length) * 100}%` }} />
    </div>
  );
}
