import { useEffect, useState } from 'react';
import type { ExternalApp } from '../../common/settings/externalApp.ts';

/** The applications that the user opens files with, also after they have changed the list. */
export function useExternalApps(): readonly ExternalApp[] {
  const [apps, setApps] = useState<readonly ExternalApp[]>([]);
  useEffect(() => {
    const load = () =>
      window.vexaAPI
        .getExternalApps()
        .then(setApps)
        .catch((error) => console.warn('[external-apps]', error));
    void load();
    window.addEventListener('external-apps-updated', load);
    return () => window.removeEventListener('external-apps-updated', load);
  }, []);
  return apps;
}
