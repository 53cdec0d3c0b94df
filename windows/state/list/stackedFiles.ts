import { once } from 'es-toolkit';
import { createMemoizer } from '../../../common/base/memoize.ts';
import type { FileEntry } from '../../../common/library/mediaFile.ts';
import { createFolderDivider, createFolderMemoizer } from './byFolder.ts';
import { type DisplayFileEntry, makeEditVariantFileEntry, type StackKind } from './displayFile.ts';
import { replaceFiles, selectFiles } from './fileArrays.ts';
import type { FileListInputs } from './fileListInputs.ts';
import { getFilteredAndSortedFiles } from './filteredFiles.ts';
import { nikonBursts } from './nikonBursts.ts';
import type { StackInputs } from './stackInputs.ts';

type DisplayFiles = readonly DisplayFileEntry[];

interface Stack {
  displayStackId: string;
  /** At least two, the top first. */
  members: DisplayFiles;
  /** What the list shows of it. It stays the very same, so that its cards aren't drawn again. */
  whileClosed: () => DisplayFiles;
  whileOpen: () => DisplayFiles;
}

/** What stands in the place of a file: a stack in that of its first member, nothing in that of the others. */
type Place = Stack | 'nothing' | undefined;

const chosen = createMemoizer<DisplayFiles>();
const remembered = createMemoizer<DisplayFiles>();
const foldersOf = createFolderDivider();
const burstsOfFolder = createFolderMemoizer<readonly Place[]>();

/** Files as the grid shows them: edit variants after their original, a stack in the place of its first member. */
export function getStackedDisplayFiles(
  state: FileListInputs & StackInputs,
  files: readonly FileEntry[] = getFilteredAndSortedFiles(state),
): DisplayFiles {
  const from = [
    files,
    state.mediaStacks,
    state.mediaStackByFilePath,
    state.mediaStackExpandedIds,
    state.mediaAutoStackTopPaths,
    state.mediaAutoStackIgnoredKeys,
    state.editVariantsByOriginalPath,
  ];
  const withoutBursts = chosen(from, () => stackChosenFiles(files, state));
  if (!state.nikonBurstAutoStackingEnabled) return withoutBursts;
  return remembered([withoutBursts, ...from, state.fileMetadataMap], () => stackBursts(withoutBursts, state));
}

const NO_KEYS: ReadonlySet<string> = new Set();

/** The key of the automatic stack that a file would be in, had the user not dissolved it. */
export function dissolvedStackOf(state: FileListInputs & StackInputs, filePath: string): string | undefined {
  const { mediaAutoStackIgnoredKeys: dissolved } = state;
  if (dissolved.size === 0) return undefined;
  const files = getStackedDisplayFiles({ ...state, mediaAutoStackIgnoredKeys: NO_KEYS });
  const stacked = files.find(({ stackInfo }) => stackInfo?.memberFilePaths.includes(filePath));
  const key = stacked?.stackInfo?.stackKey ?? '';
  return dissolved.has(key) ? key : undefined;
}

/** Adds edit variants. They form stacks, unless the user has made others. */
function stackChosenFiles(files: readonly FileEntry[], state: StackInputs): DisplayFiles {
  const { mediaStackByFilePath, editVariantsByOriginalPath } = state;
  if (mediaStackByFilePath.size + editVariantsByOriginalPath.size === 0) return files;
  const entries = replaceFiles(files, (file) => {
    const variants = editVariantsByOriginalPath.get(file.filePath);
    return variants && [file, ...variants.map((variant) => makeEditVariantFileEntry(file, variant))];
  });
  const related = selectFiles(
    entries,
    ({ filePath, editVariant }: DisplayFileEntry) =>
      editVariant !== undefined ||
      mediaStackByFilePath.has(filePath) ||
      editVariantsByOriginalPath.has(filePath),
  );
  const manual = manualStacks(related, state);
  const taken = new Set(manual.flatMap(({ members }) => members));
  const free = related.filter((entry) => !taken.has(entry));
  return showStacks(entries, placesOf(entries, [...manual, ...editVariantStacks(free, state)]), state);
}

/** A stack that the user made keeps its files out of bursts, even while it isn't shown for want of a second file. */
function stackBursts(files: DisplayFiles, state: StackInputs): DisplayFiles {
  const { fileMetadataMap, mediaStackByFilePath, mediaAutoStackTopPaths, mediaAutoStackIgnoredKeys } = state;
  const isFree = ({ filePath, stackInfo, editVariant }: DisplayFileEntry) =>
    !stackInfo && !editVariant && !mediaStackByFilePath.has(filePath);
  const from = [fileMetadataMap, mediaStackByFilePath, mediaAutoStackTopPaths, mediaAutoStackIgnoredKeys];
  const places = new Array<Place>(files.length);
  for (const { files: inFolder, indexes } of foldersOf(files)) {
    const inTheirPlaces = burstsOfFolder(inFolder, from, () => {
      const bursts = nikonBursts(inFolder.filter(isFree), fileMetadataMap);
      return placesOf(
        inFolder,
        bursts.flatMap(({ key, frames }) => automaticStack('nikon-burst', key, frames, state)),
      );
    });
    indexes.forEach((index, position) => {
      places[index] = inTheirPlaces[position];
    });
  }
  return showStacks(files, places, state);
}

function placesOf(files: DisplayFiles, stacks: readonly Stack[]): Place[] {
  if (stacks.length === 0) return [];
  const stackOf = new Map(stacks.flatMap((stack) => stack.members.map((member) => [member, stack])));
  const placed = new Set<Stack>();
  return files.map((file) => {
    const stack = stackOf.get(file);
    if (!stack) return undefined;
    if (placed.has(stack)) return 'nothing';
    placed.add(stack);
    return stack;
  });
}

function showStacks(
  files: DisplayFiles,
  places: readonly Place[],
  { mediaStackExpandedIds }: StackInputs,
): DisplayFiles {
  return replaceFiles(files, (_, index) => {
    const place = places[index];
    if (place === undefined) return undefined;
    if (place === 'nothing') return [];
    return mediaStackExpandedIds.has(place.displayStackId) ? place.whileOpen() : place.whileClosed();
  });
}

function manualStacks(files: DisplayFiles, { mediaStacks, mediaStackByFilePath }: StackInputs): Stack[] {
  if (mediaStacks.size === 0) return [];
  const listed = Map.groupBy(files, ({ filePath }) => mediaStackByFilePath.get(filePath));
  return [...mediaStacks.values()].flatMap(({ stackId, topFilePath }) =>
    stack('manual', stackId, listed.get(stackId) ?? [], topFilePath),
  );
}

function editVariantStacks(files: DisplayFiles, state: StackInputs): Stack[] {
  if (state.editVariantsByOriginalPath.size === 0) return [];
  const originalOf = ({ filePath, editVariant }: DisplayFileEntry) =>
    editVariant?.originalFilePath ?? filePath;
  return [...Map.groupBy(files, originalOf)].flatMap(([originalPath, family]) => {
    const hasOriginal = !family[0]?.editVariant;
    return hasOriginal ? automaticStack('edit-variant', `edit-variant|${originalPath}`, family, state) : [];
  });
}

function automaticStack(kind: StackKind, key: string, members: DisplayFiles, state: StackInputs): Stack[] {
  if (state.mediaAutoStackIgnoredKeys.has(key)) return [];
  return stack(kind, key, members, state.mediaAutoStackTopPaths.get(key));
}

/** A list of one stack, or an empty list when there are fewer than two members. */
function stack(
  kind: StackKind,
  key: string,
  members: DisplayFiles,
  topFilePath: string | undefined,
): Stack[] {
  const top = members.find(({ filePath }) => filePath === topFilePath) ?? members[0];
  if (!top || members.length < 2) return [];
  const sorted = [top, ...members.filter((member) => member !== top)];
  const info = {
    displayStackId: `${kind === 'manual' ? 'manual' : 'auto'}:${key}`,
    stackKey: key,
    kind,
    topFilePath: top.filePath,
    memberFilePaths: sorted.map(({ filePath }) => filePath),
    visibleCount: members.length,
  };
  const entry = (member: DisplayFileEntry, isExpanded: boolean): DisplayFileEntry => ({
    ...member,
    stackInfo: { ...info, isTop: member === top, isExpanded },
  });
  return [
    {
      displayStackId: info.displayStackId,
      members: sorted,
      whileClosed: once(() => [entry(top, false)]),
      whileOpen: once(() => sorted.map((member) => entry(member, true))),
    },
  ];
}
