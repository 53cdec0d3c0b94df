import { xor } from 'es-toolkit';
import { REMOTE_SORT_KEYS, type RemoteFolderEntry, type RemoteSortKey } from '../../common/remote/library.ts';
import { bound, box, button, type Child, fill, icon, span } from '../page/elements.ts';
import { createSheet } from '../page/sheet.ts';
import { update, watch } from '../page/state.ts';
import { restoreHeaderStatus, showFailure } from '../page/status.ts';
import { library, setExpandedFolders } from './libraryState.ts';
import { loadFiles } from './loadFiles.ts';

const SORT_LABELS: Record<RemoteSortKey, string> = {
  'date-desc': 'Date ↓',
  'date-asc': 'Date ↑',
  'name-asc': 'Name ↑',
  'name-desc': 'Name ↓',
  'size-desc': 'Size ↓',
  'size-asc': 'Size ↑',
};

type Choose = (choice: { activeFolder: string } | { sortKey: RemoteSortKey }) => void;

export function createSortButton(): HTMLElement {
  const rows = (choose: Choose) =>
    REMOTE_SORT_KEYS.map((sortKey) =>
      choiceRow(
        sortKey === library.sortKey,
        button({ onclick: () => choose({ sortKey }) }, SORT_LABELS[sortKey]),
      ),
    );
  return createChoiceButton('Sort', () => SORT_LABELS[library.sortKey], rows);
}

export function createFolderButton(): HTMLElement {
  const label = () => library.folders.find(({ path }) => path === library.activeFolder)?.name ?? 'ALL';
  return createChoiceButton('Folder', label, (choose) =>
    visibleFolders().map((each) => folderRow(each, choose)),
  );
}

function createChoiceButton(
  title: string,
  label: () => string,
  rows: (choose: Choose) => Child[],
): HTMLElement {
  const list = box('sheet-body');
  const sheet = createSheet('choice-sheet', title, list);
  const choose: Choose = (choice) => {
    sheet.close();
    update(library, choice);
    restoreHeaderStatus();
    loadFiles().catch(showFailure);
  };
  const draw = () => fill(list, ...(sheet.open ? rows(choose) : []));
  const open = () => {
    sheet.showModal();
    draw();
    list.querySelector('[aria-current="true"]')?.scrollIntoView({ block: 'nearest' });
  };
  sheet.onclose = draw;
  watch(() => [library.folders, library.expandedFolders], draw);
  return button(
    { title, onclick: open },
    bound(span('ellipsis'), () => ({ textContent: label() })),
    icon('down'),
  );
}

function choiceRow(isCurrent: boolean, ...children: Child[]): HTMLElement {
  return Object.assign(box('choice-row', ...children), { ariaCurrent: String(isCurrent) });
}

/** Each folder comes after the one above it. */
function visibleFolders(): RemoteFolderEntry[] {
  const expanded = new Set(library.expandedFolders);
  const visible = new Set<string>();
  return library.folders.filter(({ path, parentPath }) => {
    const isVisible = parentPath === null || (visible.has(parentPath) && expanded.has(parentPath));
    if (isVisible) visible.add(path);
    return isVisible;
  });
}

function folderRow(folder: RemoteFolderEntry, choose: Choose): HTMLElement {
  const { path, name, secondaryName, count, depth, hasChildren } = folder;
  const isExpanded = library.expandedFolders.includes(path);
  const expander = button(
    {
      className: 'expander',
      disabled: !hasChildren,
      ariaExpanded: String(isExpanded),
      onclick: () => setExpandedFolders(xor(library.expandedFolders, [path])),
    },
    isExpanded ? '−' : '+',
  );
  const names = span(
    'folder-names',
    span('ellipsis', name),
    secondaryName && span('ellipsis muted', secondaryName),
  );
  const row = choiceRow(
    path === library.activeFolder,
    expander,
    button({ onclick: () => choose({ activeFolder: path }) }, names, span('count', String(count))),
  );
  row.style.paddingLeft = `${8 + 14 * depth}px`;
  return row;
}
