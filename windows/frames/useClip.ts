import { useEffect, useState } from 'react';
import type { FileEntry } from '../../common/library/mediaFile.ts';
import type { FileMetadata } from '../../common/metadata/fileMetadata.ts';
import { clipTimingOf } from '../../common/video/clipMetadata.ts';
import type { ClipTiming } from '../../common/video/frameExtraction.ts';
import { useLutOf } from '../luts/index.ts';
import { inBackground, loadFullRecords, useFileStore } from '../state/index.ts';

/** The clip that a panel is about. */
export interface Clip {
  file: FileEntry;
  fileMeta: FileMetadata | undefined;
  timing: ClipTiming;
  hasLut: boolean;
  /** None while the panel's own switch is off. */
  lutPath: string | undefined;
  setLutEnabled: (isEnabled: boolean) => void;
}

export function useClip(file: FileEntry): Clip {
  const fileMeta = useFileStore(({ fileMetadataMap }) => fileMetadataMap.get(file.filePath));
  // The index holds only a part of what goes into a still's Exif data.
  useEffect(() => inBackground(loadFullRecords([file])), [file]);
  const ownLut = useLutOf(file);
  const [isLutEnabled, setLutEnabled] = useState(true);
  return {
    file,
    fileMeta,
    timing: clipTimingOf(fileMeta),
    hasLut: ownLut !== null,
    lutPath: (isLutEnabled && ownLut) || undefined,
    setLutEnabled,
  };
}
