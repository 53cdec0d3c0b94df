import type { LucideIcon } from 'lucide-react';

/** What a menu holds, top to bottom. `separator` is a thin line between groups. */
export type MenuEntry = MenuCommand | Submenu | 'separator';

export interface MenuCommand {
  label: string;
  onSelect: () => void;
  icon?: LucideIcon;
  /** As `IconButton` takes it. */
  shortcut?: string;
  /** For a command that switches something: whether it is on. */
  isOn?: boolean;
  /** For a command that gives the menu other entries, and leaves it open: which way its arrow points. */
  leads?: 'on' | 'back';
  /** Stands out as what is in use, or as the way to it. */
  isMarked?: boolean;
  /** Stands out a little, in its own colour. */
  isBold?: boolean;
  isDangerous?: boolean;
  isBeta?: boolean;
  disabled?: boolean;
}

export interface Submenu {
  label: string;
  icon?: LucideIcon;
  isMarked?: boolean;
  isBold?: boolean;
  entries: readonly MenuEntry[];
}

/** The button below which a menu opens, or the position of a right click. */
export type MenuAnchor = Element | { x: number; y: number };

export interface MenuProps {
  /** Where it is open; undefined while it is closed. */
  at: MenuAnchor | undefined;
  entries: readonly MenuEntry[];
  onClose: () => void;
  width?: number;
  /** For what lies at the bottom of the window. */
  opensUpwards?: boolean;
}
