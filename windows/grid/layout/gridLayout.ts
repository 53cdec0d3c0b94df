/** Between cards. Every cell has it on its right and at its bottom. */
export const GAP = 12;
/** Around all cards. */
export const PADDING = 16;
/** For the name under a picture. */
const CAPTION_HEIGHT = 36;

export interface GridLayout {
  columnCount: number;
  /** The width of a card. */
  columnWidth: number;
  /** The height of a card with its gap. */
  rowHeight: number;
  rowCount: number;
}

/** As many columns as cards of the wanted width fit in; they share what room is left. */
export function gridLayout(width: number, wantedCardWidth: number, fileCount: number): GridLayout {
  const room = width - 2 * PADDING;
  if (room <= 0) return { columnCount: 1, columnWidth: wantedCardWidth, rowHeight: 200, rowCount: 0 };
  const columnCount = Math.max(1, Math.floor((room + GAP) / (wantedCardWidth + GAP)));
  const columnWidth = Math.floor((room - GAP * (columnCount - 1)) / columnCount);
  return {
    columnCount,
    columnWidth,
    rowHeight: Math.round((columnWidth * 9) / 16) + CAPTION_HEIGHT + GAP,
    rowCount: Math.ceil(fileCount / columnCount),
  };
}
