import { lazy, Suspense } from 'react';
import type { MenuProps } from './menuEntries.ts';

// Loaded with the first menu: the menu library would add half again to the start-up bundle.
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
