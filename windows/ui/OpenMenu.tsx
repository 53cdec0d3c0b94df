import { Menu } from '@base-ui/react/menu';
import { Check, ChevronLeft, ChevronRight, type LucideIcon } from 'lucide-react';
import { type MouseEvent, useState } from 'react';
import { colorSchemeStyle } from './colorSchemeStyle.ts';
import { formatShortcut } from './formatShortcut.ts';
import { Icon } from './Icon.tsx';
import type { MenuAnchor, MenuCommand, MenuEntry, MenuProps, Submenu } from './menuEntries.ts';
import styles from './OpenMenu.module.css';

type OpenMenuProps = MenuProps & { at: MenuAnchor };
type Run = (command: MenuCommand) => void;

export function OpenMenu({ at, entries, onClose, width, opensUpwards }: OpenMenuProps) {
  const [opener] = useState(() => (at instanceof Element ? at : document.elementFromPoint(at.x, at.y)));
  const [focusedBefore] = useState(() => document.activeElement);
  // Inside a dialog or a popover a menu belongs to it: the rest of the page is out of reach.
  const host = opener?.closest('dialog, [popover]');
  const anchor = at instanceof Element ? at : { getBoundingClientRect: () => new DOMRect(at.x, at.y) };

  // A dialog that the command opens will give the focus back to where it was found, and by then the menu is
  // gone. So the focus leaves it first, which works only after the menu's own handling of the click.
  const run: Run = (command) =>
    queueMicrotask(() => {
      if (focusedBefore instanceof HTMLElement) focusedBefore.focus();
      command.onSelect();
    });

  return (
    <Menu.Root open modal={false} onOpenChange={(isOpen) => !isOpen && onClose()}>
      <Menu.Portal
        container={host instanceof HTMLElement ? host : undefined}
        style={colorSchemeStyle(opener)}
      >
        <Menu.Backdrop className={styles.backdrop} />
        <Menu.Positioner
          className={styles.positioner}
          anchor={anchor}
          align="start"
          side={opensUpwards ? 'top' : 'bottom'}
          collisionPadding={8}
          // The menu of a right click is moved until it fits. Others keep to their button, on either side of it.
          collisionAvoidance={
            at instanceof Element ? undefined : { side: opensUpwards ? 'flip' : 'shift', align: 'shift' }
          }
          sideOffset={at instanceof Element ? 4 : 0}
        >
          <Menu.Popup className={`kivo-context-menu ${styles.menu}`} style={{ width }}>
            <Entries entries={entries} run={run} />
          </Menu.Popup>
        </Menu.Positioner>
      </Menu.Portal>
    </Menu.Root>
  );
}

function Entries({ entries, run }: { entries: readonly MenuEntry[]; run: Run }) {
  // biome-ignore lint/suspicious/noArrayIndexKey: labels may repeat, and entries are never reordered.
  return entries.map((entry, index) => <Entry key={index} entry={entry} run={run} />);
}

function Entry({ entry, run }: { entry: MenuEntry; run: Run }) {
  if (entry === 'separator') return <Menu.Separator className={styles.separator} />;
  return 'entries' in entry ? (
    <SubmenuEntry {...entry} run={run} />
  ) : (
    <CommandEntry command={entry} run={run} />
  );
}

function CommandEntry({ command, run }: { command: MenuCommand; run: Run }) {
  const { label, icon, shortcut, isOn, leads, isMarked, isBold, isDangerous, isBeta, disabled } = command;
  const content = (
    <>
      <Mark icon={isOn ? Check : leads === 'back' ? ChevronLeft : icon} />
      <span className={styles.label}>
        {label}
        {isBeta && <small className={styles.beta}>β</small>}
      </span>
      {shortcut && <kbd className={styles.keys}>{formatShortcut(shortcut)}</kbd>}
      {leads === 'on' && <Icon shape={ChevronRight} />}
    </>
  );
  const item = {
    className: styles.entry,
    'data-dangerous': isDangerous,
    'data-marked': isMarked,
    'data-bold': isBold,
    'data-leads': leads,
    disabled,
    closeOnClick: !leads,
    onClick({ currentTarget }: MouseEvent) {
      if (!leads) return run(command);
      // This entry is about to go, and the keys must stay with the menu.
      currentTarget.closest<HTMLElement>('[role="menu"]')?.focus();
      command.onSelect();
    },
  };
  if (isOn === undefined) return <Menu.Item {...item}>{content}</Menu.Item>;
  return (
    <Menu.CheckboxItem {...item} checked={isOn}>
      {content}
    </Menu.CheckboxItem>
  );
}

function SubmenuEntry({ label, icon, isMarked, isBold, entries, run }: Submenu & { run: Run }) {
  return (
    <Menu.SubmenuRoot>
      <Menu.SubmenuTrigger className={styles.entry} data-marked={isMarked} data-bold={isBold}>
        <Mark icon={icon} />
        <span className={styles.label}>{label}</span>
        <Icon shape={ChevronRight} />
      </Menu.SubmenuTrigger>
      <Menu.Portal>
        <Menu.Positioner className={styles.positioner} alignOffset={-4}>
          <Menu.Popup className={`kivo-context-menu ${styles.menu}`}>
            <Entries entries={entries} run={run} />
          </Menu.Popup>
        </Menu.Positioner>
      </Menu.Portal>
    </Menu.SubmenuRoot>
  );
}

const Mark = ({ icon }: { icon?: LucideIcon }) => (
  <span className={styles.mark}>{icon && <Icon shape={icon} />}</span>
);
