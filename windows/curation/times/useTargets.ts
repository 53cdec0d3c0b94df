import { useEffect, useMemo, useState } from 'react';
import { parseCreationTimeToEpochMs } from '../../../common/metadata/captureTime.ts';
import type { TimeOverride } from '../../../common/metadata/timeOverride.ts';
import { type FileStore, useFileStore } from '../../state/index.ts';
import { readCorrections } from './changeCorrections.ts';
import { targetsOf } from './targets.ts';

type Corrections = ReadonlyMap<string, TimeOverride>;

const NO_CORRECTIONS: Corrections = new Map();

/**
 * The selected files, their capture times, and the anchor: the file whose right time the user knows. The files stay the
 * same while the dialog is open: a new time can take some out of the filtered list, and so out of the selection.
 */
export function useTargets() {
  const [{ targets, anchor }] = useState(() => selectedTargets(useFileStore.getState()));
  const records = useFileStore((state) => state.fileMetadataMap);
  const statuses = useFileStore((state) => state.metadataStatusMap);
  const isScanning = useFileStore((state) => state.isScanning);

  const [found, setFound] = useState<Corrections>();
  useEffect(() => {
    readCorrections(targets).then(setFound, (error) => {
      console.error('[time-edit] failed to load overrides:', error);
      setFound(NO_CORRECTIONS);
    });
  }, [targets]);
  const corrections = found ?? NO_CORRECTIONS;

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
    isLoading: !found || targets.some(isUnread),
    corrections,
    ...times,
    reloadCorrections: async () => setFound(await readCorrections(targets)),
  };
}

function selectedTargets(store: FileStore) {
  const targets = targetsOf(store);
  const { selectedFile, resolveVariantSourcePath } = store;
  return { targets, anchor: selectedFile ? resolveVariantSourcePath(selectedFile.filePath) : targets[0] };
}
