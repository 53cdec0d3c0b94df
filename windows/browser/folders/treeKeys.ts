import type { FocusEvent, KeyboardEvent } from 'react';
import { indexAfterTreeKey, indexOfTypedName } from './treeNavigation.ts';

/** Letters that are typed within this time of each other belong to the same name. */
const TYPING_PAUSE_MS = 800;

const typed = { text: '', at: -Infinity };

/**
 * What a tree needs to be used without a pointer. Its rows can have the focus, but Tab reaches only the tree. They carry
 * their names as `data-name`, and the buttons that open and close them `data-toggle`.
 */
export const treeKeys = { tabIndex: 0, onFocus: passFocusOn, onKeyDown: handleKey };

function passFocusOn({ target, currentTarget: tree }: FocusEvent<HTMLElement>): void {
  const isInDialog = target !== tree && !target.closest('[role="treeitem"]');
  if (isInDialog) return;
  // After a click, the keys belong to the pictures again, so the row gives up the focus. Giving it up at once would
  // keep the row from being dragged.
  if (!target.matches(':focus-visible')) setTimeout(() => target.blur());
  else if (target === tree)
    (tree.querySelector<HTMLElement>('[aria-selected="true"]') ?? rowsOf(tree)[0])?.focus();
}

/** Moves about among the rows, opens and closes them, finds them by their typed names, and clicks the chosen one. */
function handleKey(event: KeyboardEvent<HTMLElement>): void {
  const { key, timeStamp, currentTarget: tree } = event;
  const rows = rowsOf(tree);
  const row = rows.find((row) => row === event.target);
  if (!row || event.altKey || event.ctrlKey || event.metaKey || event.nativeEvent.isComposing) return;

  const isTyping = timeStamp - typed.at < TYPING_PAUSE_MS;
  const turns = { ArrowRight: 'false', ArrowLeft: 'true' }[key] === row.ariaExpanded;
  if (key === 'Tab') skipOnce(tree);
  if (turns) row.querySelector<HTMLElement>('[data-toggle]')?.click();
  else if (key === 'Enter' || (key === ' ' && !isTyping)) row.click();
  else {
    if (key.length === 1) Object.assign(typed, { text: isTyping ? typed.text + key : key, at: timeStamp });
    const target = rows[targetIndex(key, rows, rows.indexOf(row))];
    if (!target) return;
    target.focus();
  }
  event.preventDefault();
}

function targetIndex(key: string, rows: readonly HTMLElement[], from: number): number {
  if (key.length > 1)
    return indexAfterTreeKey(
      key,
      from,
      rows.map(({ ariaLevel }) => Number(ariaLevel)),
    );
  return indexOfTypedName(
    typed.text,
    from,
    rows.map(({ dataset }) => dataset.name ?? ''),
  );
}

const rowsOf = (tree: HTMLElement) => [...tree.querySelectorAll<HTMLElement>('[role="treeitem"]')];

/** Lets Shift+Tab leave the tree, which would otherwise hand the focus back to the row. */
function skipOnce(tree: HTMLElement): void {
  tree.tabIndex = -1;
  setTimeout(() => {
    tree.tabIndex = 0;
  });
}
