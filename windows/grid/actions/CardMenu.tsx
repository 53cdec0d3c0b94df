import { useMemo } from 'react';
import { useI18n } from '../../i18n/index.ts';
import { useLutPanel } from '../../luts/index.ts';
import type { DisplayFileEntry } from '../../state/index.ts';
import { useExternalApps } from '../../still/index.ts';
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
  // The files are those that were chosen when it was opened: the player's keys can change the selection meanwhile.
  const context = useMemo(() => menu && cardContext(menu.file), [menu]);
  const lutPanel = useLutPanel(context);
  const entries = lutPanel.entries ?? (context ? cardMenu(context, apps, t, lutPanel.menuEntry) : []);
  return <Menu at={menu?.at} entries={entries} onClose={onClose} width={220} />;
}
