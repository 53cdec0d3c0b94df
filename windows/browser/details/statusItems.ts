/*
 * Describes the status bar as a list of items, each of which derives its own text from one
 * `Status` object and a translator. An item hides itself by returning `false` or `null`, so the
 * conditions for showing it sit in its `text` function, and the order of the list is the order of
 * the bar. Some items share a condition or give way to one another, as the cloud items do to the
 * scrub strips. Double clicks are passed on to the commands in `statusCommands.ts`.
 */
import type { LabelKey, Translate } from '../../i18n/index.ts';
import { codecBadge } from './codecBadges.ts';
import type { LibraryCounts } from './libraryCounts.ts';
import { cancelExport, showMissingFiles, showPendingFiles, stopDrawingEdits } from './statusCommands.ts';
import type { MovingRoot } from './useMovingRoot.ts';

interface Progress {
  current: number;
  total: number;
}

/** The data that the status bar shows. */
export interface Status {
  hasFolders: boolean;
  counts: LibraryCounts;
  /** How many files lack metadata, a thumbnail or a scrub strip. */
  missing: number;
  selected: number;
  movingRoot: MovingRoot | null;
  isScanning: boolean;
  /** How much of the requested metadata has been read, from 0 to 1. */
  metadataProgress: number;
  /** How many of the requested thumbnails have been made, from 0 to 1. */
  thumbnailShare: number | null;
  /**
   * Any value but null shows the cache item and hides both cloud items, whatever the numbers are.
   */
  scrub: { completed: number; total: number } | null;
  lightroom: Progress | null;
  isCompressing: boolean;
  /**
   * May be null while `isCompressing` is true; the text then has "..." in place of the numbers.
   */
  compression: Progress | null;
  regeneration: Progress | null;
  drawnEdits: Progress | null;
  /** Null while no file is exported. */
  exported: Progress | null;
  /** What the cloud sync is doing, in the user's language. */
  syncText: string | null;
  /** In milliseconds since 1970. */
  lastSync: number | null;
}

export interface StatusItem {
  id: string;
  /** An item without a text isn't shown. */
  text: (status: Status, t: Translate) => string | false | null;
  isBusy?: boolean;
  tone?: (status: Status) => 'strong' | 'warning' | 'danger' | undefined;
  /** The colour of a mark before the text. */
  color?: string;
  /** Moves this item and all that follow it to the end of the bar. */
  isAtEnd?: boolean;
  /** What a double click does. */
  command?: { hint: LabelKey; run: () => void };
}

const strong = () => 'strong' as const;
const warning = () => 'warning' as const;
const danger = () => 'danger' as const;

/**
 * Both ends are excluded: 0 hasn't begun and 1 is finished, so 0.255 is under way and neither 0
 * nor 1 is.
 */
const isUnderWay = (share: number | null) => share !== null && share > 0 && share < 1;
/**
 * `whole` must not be 0, or the text would read "NaN%". Callers pass 1 or check the total first.
 */
const percent = (part: number, whole: number) => `${Math.round((part / whole) * 100)}%`;
/**
 * Shared by the items that count metadata and missing files. With a metadata total of 0 they all
 * stay hidden, even when `missing` is 3.
 */
const knowsFiles = ({ hasFolders, counts }: Status) => hasFolders && counts.metadata.total > 0;

/**
 * The codec types have to match the keys of `counts.byKind` exactly, as "R3D NE" and "R3D" are
 * counted apart. A codec type that isn't listed here gets no item, though its files still count in
 * the total.
 */
const clips = ['NRAW', 'R3D NE', 'R3D', 'CRM', 'MP4', 'MOV'].map((codecType): StatusItem => {
  const { label, color } = codecBadge(codecType);
  return { id: codecType, color, text: countOf(codecType, () => label) };
});

/**
 * Also used outside the list, so its `text` asks for no more of the status than `exported`. `as
 * const` keeps the hint a literal key instead of a plain string.
 */
export const EXPORT_ITEM = {
  id: 'export',
  isBusy: true,
  command: { hint: 'status.cancelExportHint', run: cancelExport },
  text: ({ exported }: Pick<Status, 'exported'>, t: Translate) =>
    exported && t('status.exporting', { ...exported }),
} as const;

/** The items of the status bar, in their order. Those of the inner list are left out where they find no room. */
export const STATUS_ITEMS: readonly (StatusItem | readonly StatusItem[])[] = [
  {
    id: 'moving',
    isBusy: true,
    text: ({ movingRoot }, t) => movingRoot && t('app.common.rootMoving', { ...movingRoot }),
  },
  { id: 'scanning', isBusy: true, text: ({ isScanning }, t) => isScanning && t('status.scanning') },
  {
    id: 'files',
    // With 7 of 50 files passing the filters both numbers are shown, otherwise just the total.
    // While the trash is shown the two are equal, so the plain count appears.
    text: ({ hasFolders, counts: { files, filtered } }, t) =>
      hasFolders &&
      (filtered < files
        ? t('common.filteredFileCount', { filtered, total: files })
        : t('common.fileCount', { count: files })),
  },
  {
    id: 'selected',
    tone: strong,
    text: ({ hasFolders, selected }, t) =>
      hasFolders && selected > 0 && t('common.selectedCount', { count: selected }),
  },
  [...clips, { id: 'still', color: '#1f9fb8', text: countOf('still', (t) => t('status.still')) }],
  {
    id: 'metadata',
    tone: ({ counts }) => (counts.metadata.pending > 0 ? 'warning' : undefined),
    // The two figures have different sources: the count covers the library's metadata, the
    // percentage what has been requested. 24 of 50 may thus stand beside "(26%)", which goes once
    // the reading is done.
    text(status, t) {
      const { loaded, total } = status.counts.metadata;
      const text = t('status.metadataProgress', { loaded, total });
      const isLoading = isUnderWay(status.metadataProgress);
      return knowsFiles(status) && (isLoading ? `${text} (${percent(status.metadataProgress, 1)})` : text);
    },
  },
  {
    id: 'pending',
    tone: warning,
    command: { hint: 'status.filterPending', run: showPendingFiles },
    text(status, t) {
      const count = status.counts.metadata.pending;
      return knowsFiles(status) && count > 0 && t('status.pendingCount', { count });
    },
  },
  {
    id: 'noData',
    tone: danger,
    text(status, t) {
      const count = status.counts.metadata.noData;
      return knowsFiles(status) && count > 0 && t('status.noDataCount', { count });
    },
  },
  {
    id: 'missing',
    tone: warning,
    command: { hint: 'status.filterMissing', run: showMissingFiles },
    text(status, t) {
      const count = status.missing;
      return knowsFiles(status) && count > 0 && t('status.missingCount', { count });
    },
  },
  { id: 'ready', text: ({ hasFolders }, t) => !hasFolders && t('status.ready') },
  {
    id: 'cache',
    isBusy: true,
    isAtEnd: true,
    // A thumbnail share of 0 already counts as building here, unlike a metadata progress of 0,
    // because a share that isn't null means that thumbnails were requested.
    text({ thumbnailShare, scrub, metadataProgress, counts: { metadata } }, t) {
      const isBuilding =
        (thumbnailShare !== null && thumbnailShare < 1) || scrub !== null || isUnderWay(metadataProgress);
      // The figure is the share of metadata loaded, also when thumbnails or scrub strips are the
      // reason for showing the item: 24 of 50 gives "48%". Without a total there is nothing to
      // divide by, hence the dots.
      const progress = metadata.total > 0 ? percent(metadata.loaded, metadata.total) : '...';
      return isBuilding && t('status.buildingCache', { progress });
    },
  },
  {
    id: 'lightroom',
    isBusy: true,
    text: ({ lightroom }) => lightroom && `Lr ${lightroom.current}/${lightroom.total}`,
  },
  {
    id: 'compression',
    isBusy: true,
    text: ({ isCompressing, compression }, t) =>
      isCompressing &&
      t('status.compressing', {
        progress: compression ? `${compression.current}/${compression.total}` : '...',
      }),
  },
  {
    id: 'regeneration',
    isBusy: true,
    text: ({ regeneration }, t) => rescanText(regeneration, t),
  },
  {
    id: 'drawnEdits',
    isBusy: true,
    command: { hint: 'status.cancelExportHint', run: stopDrawingEdits },
    text: ({ drawnEdits }, t) => rescanText(drawnEdits, t),
  },
  EXPORT_ITEM,
  {
    id: 'syncing',
    isBusy: true,
    isAtEnd: true,
    // Gives way to the scrub strips, for which the cache item is already showing.
    text: ({ scrub, syncText }) => !scrub && syncText,
  },
  {
    id: 'synced',
    isAtEnd: true,
    // Appears only when neither scrub strips nor the sync has anything to report. The comparison
    // with null lets a `lastSync` of 0 pass as a time.
    text: ({ scrub, syncText, lastSync }, t) =>
      !scrub && !syncText && lastSync !== null && t('status.synced', { time: minuteOf(lastSync) }),
  },
];

/**
 * Serves both the regeneration and the drawn edits. A total of 0 gives no text, which also avoids
 * dividing by 0; 1 of 3 gives 33 percent.
 */
function rescanText(progress: Progress | null, t: Translate): string | null {
  if (!progress?.total) return null;
  const { current, total } = progress;
  return t('status.rescanning', { current, total, percent: Math.round((current / total) * 100) });
}

/**
 * Builds the `text` function for one kind of file. The label is a function because the translator
 * is known only when the text is made. A kind that is absent or counted as 0 gives null, and 10
 * NRAW files give "10 N-RAW".
 */
function countOf(kind: string, label: (t: Translate) => string): StatusItem['text'] {
  return ({ hasFolders, counts }, t) => {
    const count = counts.byKind.get(kind);
    return hasFolders && count ? `${count} ${label(t)}` : null;
  };
}

/** As "3/7 09:05". */
function minuteOf(instant: number): string {
  // Read in the local time zone. `getMonth` counts from 0, hence the added 1, and only hours and
  // minutes are padded: five past nine on 7 March becomes "3/7 09:05".
  const date = new Date(instant);
  const [hours, minutes] = [date.getHours(), date.getMinutes()].map((part) => String(part).padStart(2, '0'));
  return `${date.getMonth() + 1}/${date.getDate()} ${hours}:${minutes}`;
}
