import { partition } from 'es-toolkit';
import type { RemoteFileItem } from '../../common/remote/library.ts';
import { unstored, withUnstored } from '../marks/unstoredMarks.ts';
import { bound, box, button } from '../page/elements.ts';
import { selectFile } from '../page/navigation.ts';
import { preferences } from '../page/preferences.ts';
import { isLibraryMode, screen } from '../page/screen.ts';
import { update, watch } from '../page/state.ts';
import { type Card, createCard, fileIdOfCard } from './card.ts';
import { library, PAGE_SIZE } from './libraryState.ts';
import { listenForDragSelect, setSelected } from './selection.ts';

const GRID_SIZE_VALUES = ['110px', '160px', '220px'];

/** Pictures are asked for from the first card in view on, at a pace that leaves room for other requests. */
const LOADS = { atOnce: 24, batch: 9, everyMs: 260 };

export function cycleGridSize(): void {
  update(library, { gridSizeIndex: (library.gridSizeIndex + 1) % GRID_SIZE_VALUES.length });
  preferences.gridSize.write(library.gridSizeIndex);
}

export function createGrid(): HTMLElement[] {
  const grid = box('grid');
  const drawCards = createCardList(grid);
  watch(() => {
    const { files, visibleCount, selectedIds, outdatedIds, customTagSettings } = library;
    const { marks } = unstored;
    return [files, visibleCount, selectedIds, outdatedIds, customTagSettings, marks, screen.file?.id];
  }, drawCards);
  watch(
    () => GRID_SIZE_VALUES[library.gridSizeIndex] ?? null,
    (size) => grid.style.setProperty('--card-size', size),
  );
  watch(
    () => library.isSelecting,
    (isSelecting) => grid.classList.toggle('is-selecting', isSelecting),
  );
  watch(isLibraryMode, (isShown) => {
    if (isShown) grid.querySelector('[aria-current="true"]')?.scrollIntoView({ block: 'nearest' });
  });

  listenForDragSelect(grid);
  grid.onclick = ({ target }) => {
    const file = library.files.find(({ id }) => id === fileIdOfCard(target));
    if (file && library.isSelecting) setSelected(file.id, !library.selectedIds.has(file.id));
    else if (file) selectFile(file);
  };

  const showMore = () => update(library, { visibleCount: library.visibleCount + PAGE_SIZE });
  const more = bound(button({ className: 'more', onclick: showMore }, 'More'), () => ({
    hidden: library.visibleCount >= library.files.length,
  }));
  return [grid, more];
}

/** A file keeps its card, and so its picture, for as long as it is listed and unchanged. */
function createCardList(grid: HTMLElement): () => void {
  const keyOf = ({ id, mtime, fileSize }: RemoteFileItem) => `${id} ${mtime} ${fileSize}`;
  let cards = new Map<string, Card>();
  let timer: ReturnType<typeof setTimeout> | undefined;
  let { outdatedIds } = library;

  function loadThumbs(count: number): void {
    const waiting = [...cards.values()].filter((card) => card.thumbnail.isWaiting());
    const [above, others] = partition(waiting, ({ root }) => root.getBoundingClientRect().bottom < 0);
    for (const { thumbnail } of [...others, ...above].slice(0, count)) thumbnail.load();
    if (waiting.length > count) timer = setTimeout(loadThumbs, LOADS.everyMs, LOADS.batch);
  }

  return () => {
    const files = library.files.slice(0, library.visibleCount).map(withUnstored);
    const hasOutdated = outdatedIds !== library.outdatedIds;
    outdatedIds = library.outdatedIds;
    const previous = [...cards.keys()].join();
    cards = new Map(
      files.map((file) => {
        const card = cards.get(keyOf(file)) ?? createCard(file);
        card.draw(file);
        if (hasOutdated && outdatedIds.has(file.id)) card.thumbnail.outdate();
        return [keyOf(file), card];
      }),
    );
    const hasChanged = [...cards.keys()].join() !== previous;
    if (hasChanged) replaceCards(grid, [...cards.values()]);
    if (!hasChanged && !hasOutdated) return;
    clearTimeout(timer);
    timer = setTimeout(loadThumbs, 0, LOADS.atOnce);
  };
}

/** The cards in view keep their place when others above them come or go. At the top, new photos come into view. */
function replaceCards(grid: HTMLElement, cards: readonly Card[]): void {
  const topOf = (card: Element) => card.getBoundingClientRect().top;
  const places = [...grid.children].map((card) => ({ card, top: topOf(card) }));
  const section = grid.parentElement;
  const isScrolled = section && section.scrollTop > 0;
  grid.replaceChildren(...cards.map(({ root }) => root));
  const staying = places.find(({ card, top }) => top >= 0 && card.isConnected);
  if (isScrolled && staying) section.scrollTop += topOf(staying.card) - staying.top;
}
