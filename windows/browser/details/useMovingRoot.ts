import { useEffect, useState } from 'react';
import { nameOf } from '../../../common/base/paths.ts';

/** No report says that a move has failed, so it counts as over after this long without one. */
const LAST_REPORT_MS = 2_000;

export interface MovingRoot {
  name: string;
  count: number;
  total: number;
}

/** The root whose records are being moved to its disk's new drive letter; null when there is none. */
export function useMovingRoot(): MovingRoot | null {
  const [moving, setMoving] = useState<MovingRoot | null>(null);
  useEffect(
    () =>
      window.vexaAPI.onRootMoving(({ folderPath, count, total }) =>
        setMoving({ name: nameOf(folderPath), count, total }),
      ),
    [],
  );
  useEffect(() => {
    if (!moving) return;
    const timer = setTimeout(() => setMoving(null), LAST_REPORT_MS);
    return () => clearTimeout(timer);
  }, [moving]);
  return moving;
}
