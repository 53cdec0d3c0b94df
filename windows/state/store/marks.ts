import { uniq } from 'es-toolkit';
import {
  CUSTOM_TAG_MAX_PER_FILE,
  type CustomTagSettings,
  normalizeCustomTagSettings,
} from '../../../common/library/customTags.ts';
import { PathMap } from '../pathMap.ts';
import type { Slice } from './slice.ts';

/** Ratings, colour labels and custom tags. */
export interface Marks {
  /** In stars, from 1. */
  fileRatings: PathMap<number>;
  /** The ratings that files are sorted by, see `settleRatings`. */
  settledRatings: PathMap<number>;
  /** Ids, from 1. */
  fileColorLabels: PathMap<number>;
  customTagSettings: CustomTagSettings;
  fileCustomTags: PathMap<readonly string[]>;
  customTagPaletteOpen: boolean;

  /** 0 takes the stars away. */
  setFileRating: (filePaths: readonly string[], rating: number) => void;
  replaceAllRatings: (ratings: Readonly<Record<string, number>>) => void;
  /** 0 takes the label away. */
  setFileColorLabel: (filePaths: readonly string[], colorId: number) => void;
  setCustomTagSettings: (settings: CustomTagSettings) => void;
  addCustomTags: (filePaths: readonly string[], tagIds: readonly string[]) => void;
  removeCustomTags: (filePaths: readonly string[], tagIds: readonly string[]) => void;
  clearCustomTags: (filePaths: readonly string[]) => void;
  setCustomTagPaletteOpen: (isOpen: boolean) => void;
  toggleCustomTagPalette: () => void;
}

export const marks: Slice<Marks> = (set, get) => ({
  fileRatings: new PathMap(),
  settledRatings: new PathMap(),
  fileColorLabels: new PathMap(),
  customTagSettings: normalizeCustomTagSettings(undefined),
  fileCustomTags: new PathMap(),
  customTagPaletteOpen: false,

  setFileRating(filePaths, rating) {
    set(({ fileRatings }) => ({ fileRatings: withMark(fileRatings, filePaths, rating) }));
    get().saveShown(window.vexaAPI.setRating([...filePaths], rating));
  },
  replaceAllRatings: (ratings) => get().showSent({ fileRatings: PathMap.of(Object.entries(ratings)) }),
  setFileColorLabel(filePaths, colorId) {
    set(({ fileColorLabels }) => ({ fileColorLabels: withMark(fileColorLabels, filePaths, colorId) }));
    get().saveShown(window.vexaAPI.setFileColorLabels([...filePaths], colorId));
  },

  setCustomTagSettings(given) {
    const customTagSettings = normalizeCustomTagSettings(given);
    set(({ filters }) => {
      const customTagIds = definedTags(filters.customTagIds, customTagSettings);
      const isGone = customTagIds.length < filters.customTagIds.length;
      return { customTagSettings, filters: isGone ? { ...filters, customTagIds } : filters };
    });
    get().saveShown(window.vexaAPI.customTagsSetSettings(customTagSettings));
  },
  addCustomTags(filePaths, tagIds) {
    const { fileCustomTags, customTagSettings } = get();
    const added = definedTags(tagIds, customTagSettings);
    const tagged = withTags(fileCustomTags, filePaths, added);
    if (tagged === fileCustomTags) return;
    set({ fileCustomTags: tagged });
    get().saveShown(window.vexaAPI.customTagsAdd([...filePaths], added));
  },
  removeCustomTags(filePaths, tagIds) {
    const removed = uniq(tagIds).filter(Boolean);
    if (filePaths.length === 0 || removed.length === 0) return;
    set(({ fileCustomTags }) => ({ fileCustomTags: withoutTags(fileCustomTags, filePaths, removed) }));
    get().saveShown(window.vexaAPI.customTagsRemove([...filePaths], removed));
  },
  clearCustomTags(filePaths) {
    if (filePaths.length === 0) return;
    set(({ fileCustomTags }) => ({ fileCustomTags: fileCustomTags.without(filePaths) }));
    get().saveShown(window.vexaAPI.customTagsClear([...filePaths]));
  },
  setCustomTagPaletteOpen: (customTagPaletteOpen) => set({ customTagPaletteOpen }),
  toggleCustomTagPalette: () =>
    set(({ customTagPaletteOpen }) => ({ customTagPaletteOpen: !customTagPaletteOpen })),
});

/** Gives files a number of stars or a label; 0 takes it away. */
export function withMark(
  marks: PathMap<number>,
  filePaths: readonly string[],
  mark: number,
): PathMap<number> {
  return mark === 0 ? marks.without(filePaths) : marks.with(filePaths.map((filePath) => [filePath, mark]));
}

/** Adds tags to files, in their order and for as long as there is room. */
export function withTags(
  tags: Marks['fileCustomTags'],
  filePaths: readonly string[],
  added: readonly string[],
): Marks['fileCustomTags'] {
  return tags.with(
    filePaths.flatMap((filePath) => {
      const before = tags.get(filePath) ?? [];
      const after = uniq([...before, ...added]).slice(0, CUSTOM_TAG_MAX_PER_FILE);
      return after.length > before.length ? [[filePath, after] as const] : [];
    }),
  );
}

export function withoutTags(
  tags: Marks['fileCustomTags'],
  filePaths: readonly string[],
  removed: readonly string[],
): Marks['fileCustomTags'] {
  const changed = new Map<string, string[]>();
  for (const filePath of filePaths) {
    const before = tags.get(filePath) ?? [];
    const after = before.filter((tagId) => !removed.includes(tagId));
    if (after.length < before.length) changed.set(filePath, after);
  }
  const bare = [...changed].flatMap(([filePath, after]) => (after.length === 0 ? [filePath] : []));
  return tags.with(changed).without(bare);
}

function definedTags(tagIds: readonly string[], { tags }: CustomTagSettings): string[] {
  return uniq(tagIds).filter((tagId) => tags.some(({ id }) => id === tagId));
}
