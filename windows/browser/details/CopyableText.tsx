import { Copy } from 'lucide-react';
import { type MouseEvent, type ReactNode, useState } from 'react';
import { useI18n } from '../../i18n/index.ts';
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
  // Where the page may not write to the clipboard, the browser can still copy what is selected.
  const copy = () =>
    menu && void navigator.clipboard.writeText(menu.text).catch(() => document.execCommand('copy'));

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
