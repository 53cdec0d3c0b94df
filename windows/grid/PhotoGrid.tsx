import { type CSSProperties, type MouseEvent, useCallback, useEffect, useState } from 'react';
import { getDisplayMemoryBudgetProfile } from '../../common/settings/memoryBudget.ts';
import { useI18n } from '../i18n/index.ts';
import { holdGradingWhileScrolling } from '../luts/index.ts';
import { type DisplayFileEntry, holdMetadataWhileScrolling, useFileStore } from '../state/index.ts';
import type { MenuAnchor } from '../ui/index.ts';
import { useElementSize } from '../ui/index.ts';
import { CardMenu, type OpenCardMenu } from './actions/CardMenu.tsx';
import { FileCard } from './cards/FileCard.tsx';
import { PlaceholderCard } from './cards/PlaceholderCard.tsx';
import styles from './FileGrid.module.css';
import { GAP, gridLayout, PADDING } from './layout/gridLayout.ts';
import { useGridScroll } from './layout/useGridScroll.ts';
import { useNavigation } from './useNavigation.ts';
import { useRecordsInView } from './useRecordsInView.ts';
import { useScrollOnListChange } from './useScrollOnListChange.ts';
import { useRestoreScrollPosition, useSaveScrollPosition, useScrollOnResize } from './useScrollPosition.ts';
import { usePriorityHints, useWarmStart } from './useThumbnailsInView.ts';

/** The cards. Only those in view and a few rows around it exist. */
export function PhotoGrid({ files }: { files: readonly DisplayFileEntry[] }) {
  const { t } = useI18n();
  const [scroller, setScroller] = useState<HTMLElement | null>(null);
  const [menu, setMenu] = useState<OpenCardMenu>();
  const openMenu = useCallback((file: DisplayFileEntry, at: MenuAnchor) => setMenu({ file, at }), []);
  const isCovered = useFileStore(({ stillPreviewPath }) => stillPreviewPath !== null);
  // The player's keys can open a photo over the grid while the menu of a clip is open.
  useEffect(() => {
    if (isCovered) setMenu(undefined);
  }, [isCovered]);
  const { width, height } = useElementSize(scroller);
  const thumbSize = useFileStore((store) => store.thumbSize);
  const budget = useFileStore((store) => store.displayMemoryBudget);
  const profile = getDisplayMemoryBudgetProfile(budget, { isWin: navigator.platform.startsWith('Win') });

  const layout = gridLayout(width, thumbSize, files.length);
  const scroll = useGridScroll(scroller, layout, height, profile.fileGridOverscanCount);
  useScrollOnListChange(files, layout, scroll);
  const savePositionLater = useSaveScrollPosition(files, layout, scroll);
  useRestoreScrollPosition(files, layout, scroll);
  useScrollOnResize(files, layout, scroll);
  useNavigation(layout, scroll);
  useRecordsInView(files, layout, scroll.drawnRows);
  usePriorityHints(files, layout, scroll.rowsInView, profile.fileGridViewportBufferRows);
  useWarmStart(files, profile.startupWarmThumbCount, profile.fileGridInitialWarmCount);

  useEffect(() => {
    // Page Down and its like scroll from the start, before anything has been clicked.
    if (document.activeElement === document.body) scroller?.focus({ preventScroll: true });
  }, [scroller]);

  const { columnCount, columnWidth, rowHeight, rowCount } = layout;
  const firstIndex = scroll.drawnRows.first * columnCount;
  const drawn = rowCount > 0 ? files.slice(firstIndex, (scroll.drawnRows.last + 1) * columnCount) : [];
  const drawCell = (file: DisplayFileEntry, index: number) => {
    const row = Math.floor(index / columnCount);
    const left = PADDING + (index % columnCount) * (columnWidth + GAP);
    const style = { left, top: scroll.topOfRow(row), width: columnWidth, height: rowHeight - GAP };
    return (
      <div key={file.filePath} className={styles.cell} style={style}>
        {scroll.isPassing(row) ? (
          <PlaceholderCard file={file} />
        ) : (
          <FileCard file={file} index={index} onMenu={openMenu} />
        )}
      </div>
    );
  };

  return (
    <>
      <section
        ref={setScroller}
        className={styles.scroller}
        data-density={columnWidth < 170 ? 'small' : columnWidth < 320 ? 'normal' : 'large'}
        style={{ '--card-width': `${columnWidth}px` } as CSSProperties}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: Page Down and its like scroll what has the focus.
        tabIndex={0}
        data-takes-keys
        aria-label={t('common.fileCount', { count: files.length })}
        onScroll={({ currentTarget }) => {
          holdMetadataWhileScrolling();
          holdGradingWhileScrolling(currentTarget.scrollTop);
          scroll.follow();
          savePositionLater();
        }}
        onScrollEnd={scroll.settle}
        onContextMenu={openMenuByKey}
      >
        <div style={{ height: scroll.height }} />
        {drawn.map((file, index) => drawCell(file, firstIndex + index))}
      </section>
      <CardMenu menu={menu} onClose={() => setMenu(undefined)} />
    </>
  );
}

/** The menu key is pressed in the grid, which has the focus, and is meant for the selected card. */
function openMenuByKey({ button, currentTarget }: MouseEvent): void {
  // A right click opens the menu of the card under the pointer by itself.
  if (button !== -1) return;
  const card = currentTarget.querySelector('[data-current="true"]');
  if (!card) return;
  const { left, top, width, height } = card.getBoundingClientRect();
  const [clientX, clientY] = [left + width / 2, top + height / 2];
  card.dispatchEvent(
    new window.MouseEvent('contextmenu', { bubbles: true, cancelable: true, clientX, clientY }),
  );
}
