import { useEffect, useMemo, useState } from 'react';
import { parseCreationTimeToEpochMs } from '../../../common/metadata/captureTime.ts';
import type { TimeOverride } from '../../../common/metadata/timeOverride.ts';
import { useFileStore } from '../../state/index.ts';
import { readCorrections } from './changeCorrections.ts';
import { targetsOf } from './targets.ts';

type Corrections = ReadonlyMap<string, TimeOverride>;

const NO_CORRECTIONS: Corrections = new Map();

/** The selected files, their capture times, and the anchor: the file whose right time the user knows. */
export function useTargets() {
  const selectedFile = useFileStore((state) => state.selectedFile);
  const selectedFiles = useFileStore((state) => state.selectedFiles);
  const records = useFileStore((state) => state.fileMetadataMap);
  const statuses = useFileStore((state) => state.metadataStatusMap);
  const isScanning = useFileStore((state) => state.isScanning);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the targets stay when stacks form while the dialog is open.
  const targets = useMemo(() => targetsOf(useFileStore.getState()), [selectedFile, selectedFiles]);
  const anchor = selectedFile
    ? useFileStore.getState().resolveVariantSourcePath(selectedFile.filePath)
    : targets[0];

  const [found, setFound] = useState<{ targets: readonly string[]; corrections: Corrections }>();
  useEffect(() => {
    let isWanted = true;
    const take = (corrections: Corrections) => isWanted && setFound({ targets, corrections });
    readCorrections(targets).then(take, (error) => {
      console.error('[time-edit] failed to load overrides:', error);
      take(NO_CORRECTIONS);
    });
    return () => {
      isWanted = false;
    };
  }, [targets]);
  const corrections = found?.targets === targets ? found.corrections : NO_CORRECTIONS;

  const times = useMemo(() => {
    const timeOf = (filePath: string) =>
      records.get(filePath)?.creationTime || corrections.get(filePath)?.overriddenCreationTime;
    const isTimed = (filePath: string) => parseCreationTimeToEpochMs(timeOf(filePath)) !== null;
    return { timeOf, timedCount: targets.filter(isTimed).length };
  }, [targets, records, corrections]);

  // A photo whose metadata is still to be read only seems to have no time. Applied too early, the correction would give
  // it the typed time.
  const isUnread = (filePath: string) =>
    !times.timeOf(filePath) &&
    (statuses.get(filePath) === 'pending' || (isScanning && !records.has(filePath)));

  return {
    targets,
    anchor,
    isLoading: found?.targets !== targets || targets.some(isUnread),
    corrections,
    ...times,
    reloadCorrections: async () => setFound({ targets, corrections: await readCorrections(targets) }),
  };
}
