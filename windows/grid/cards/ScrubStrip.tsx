import { type PointerEvent, useRef, useState } from 'react';
import type { FileMetadata } from '../../../common/fileMetadata.ts';
import { isOrdinaryClip } from '../../../common/mediaKinds.ts';
import type { DisplayFileEntry } from '../../state/index.ts';
import { frameAt } from './frameAt.ts';
import styles from './ScrubStrip.module.css';

interface ScrubStripProps {
  file: DisplayFileEntry;
  metadata: FileMetadata | undefined;
}

/** Lies over a clip's picture and shows the moment that the pointer is at, from its left edge to its right. */
export function ScrubStrip({ file, metadata }: ScrubStripProps) {
  const [frames, setFrames] = useState<readonly string[]>([]);
  const [place, setPlace] = useState<number>();
  const isAsked = useRef(false);
  const frame = place === undefined ? undefined : frames[frameAt(place, frames.length)];

  const load = async () => {
    const duration = metadata?.durationSeconds ?? 0;
    if (isAsked.current || duration <= 0 || !isOrdinaryClip(file)) return;
    isAsked.current = true;
    const strip = await window.vexaAPI
      .getScrubStrip(file.filePath, duration, file.filePath)
      .catch((error) => console.warn('[scrub]', file.filePath, error));
    if (strip && strip.frameCount > 0) setFrames(strip.frames);
    // The next visit of the pointer asks again.
    else isAsked.current = false;
  };
  const follow = (event: PointerEvent) => {
    const { left, width } = event.currentTarget.getBoundingClientRect();
    setPlace((event.clientX - left) / width);
  };

  return (
    <div
      className={styles.strip}
      onPointerEnter={load}
      onPointerMove={follow}
      onPointerLeave={() => setPlace(undefined)}
    >
      {frame && place !== undefined && (
        <>
          <img src={frame} alt="" draggable={false} />
          <div
            className={styles.progress}
            style={{ width: `${((frameAt(place, frames.length) + 1) / frames.length) * 100}%` }}
          />
        </>
      )}
    </div>
  );
}
