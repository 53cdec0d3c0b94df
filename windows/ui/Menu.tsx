import { lazy, Suspense } from 'react';
import type { MenuProps } from './menuEntries.ts';

// Its machinery is half as large as all that the first screen needs, so it comes with the first menu.
const OpenMenu = lazy(() => import('./OpenMenu.tsx').then(({ OpenMenu }) => ({ default: OpenMenu })));

/** The menu of a button, or a context menu. */
export function Menu({ at, ...menu }: MenuProps) {
  return (
    at && (
      <Suspense>
        <OpenMenu at={at} {...menu} />
      </Suspense>
    )
  );
}
