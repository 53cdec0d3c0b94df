import { useEffect, useState } from 'react';
import type { ExternalApp } from '../../../common/settings/externalApp.ts';
import { useI18n } from '../../i18n/index.ts';
import type { DisplayFileEntry } from '../../state/index.ts';
import { Menu, type MenuAnchor } from '../../ui/index.ts';
import { cardContext } from './cardContext.ts';
import { cardMenu } from './cardMenu.ts';

export interface OpenCardMenu {
  file: DisplayFileEntry;
  at: MenuAnchor;
}

interface CardMenuProps {
  menu: OpenCardMenu | undefined;
  onClose: () => void;
}

/** One menu for all cards, about the one that it was opened on. */
export function CardMenu({ menu, onClose }: CardMenuProps) {
  const { t } = useI18n();
  const apps = useExternalApps();
  const entries = menu ? cardMenu(cardContext(menu.file), apps, t) : [];
  return <Menu at={menu?.at} entries={entries} onClose={onClose} width={220} />;
}

/** The applications that the user opens files with, also after they have changed the list. */
function useExternalApps(): readonly ExternalApp[] {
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
