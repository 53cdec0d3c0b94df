import type { LucideIcon } from 'lucide-react';
import { useState } from 'react';
import { IconButton } from './IconButton.tsx';
import { Menu } from './Menu.tsx';
import type { MenuEntry } from './menuEntries.ts';

interface MenuButtonProps {
  icon: LucideIcon;
  label: string;
  entries: readonly MenuEntry[];
  disabled?: boolean;
}

export function MenuButton({ entries, ...button }: MenuButtonProps) {
  const [openBelow, setOpenBelow] = useState<Element>();
  return (
    <>
      <IconButton
        {...button}
        aria-haspopup="menu"
        aria-expanded={openBelow !== undefined}
        onClick={(event) => setOpenBelow(event.currentTarget)}
      />
      <Menu at={openBelow} entries={entries} onClose={() => setOpenBelow(undefined)} />
    </>
  );
}
