import { Copy } from 'lucide-react';
import { type MouseEvent, type ReactNode, useState } from 'react';
import { useI18n } from '../../i18n/index.ts';
import { inBackground } from '../../state/index.ts';
import { Menu, type MenuAnchor } from '../../ui/index.ts';
import styles from './CopyableText.module.css';

/** Text that can be selected, and copied with a right click. */
export function CopyableText({ children }: { children: ReactNode }) {
  const { t } = useI18n();
  const [menu, setMenu] = useState<{ at: MenuAnchor; text: string }>();

  const openMenu = (event: MouseEvent) => {
    const text = String(getSelection() ?? '');
    if (!text.trim()) return;
    event.preventDefault();
    setMenu({ at: { x: event.clientX, y: event.clientY }, text });
  };
  const copy = () => menu && inBackground(navigator.clipboard.writeText(menu.text));

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys that copy work as everywhere.
    <div className={styles.text} onContextMenu={openMenu}>
      {children}
      <Menu
        at={menu?.at}
        entries={[{ label: t('metadata.copy'), icon: Copy, onSelect: copy }]}
        onClose={() => setMenu(undefined)}
      />
    </div>
  );
}
