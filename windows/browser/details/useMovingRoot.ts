import { useEffect, useState } from 'react';
import { nameOf } from '../../../common/base/paths.ts';

/** The reports come several times a second, and nothing says that a move has failed. */
const LAST_REPORT_MS = 2_000;

export interface MovingRoot {
  name: string;
  count: number;
  total: number;
}

/** A root whose disk has another drive letter than before, while its records follow; otherwise null. */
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
