import { createMemoizer } from '../../../common/base/memoize.ts';
import type { FileEntry } from '../../../common/library/mediaFile.ts';
import { type DisplayFileEntry, makeEditVariantFileEntry, type StackKind } from './displayFile.ts';
import { replaceFiles, selectFiles } from './fileArrays.ts';
import type { FileListInputs } from './fileListInputs.ts';
import { getFilteredAndSortedFiles } from './filteredFiles.ts';
import { isNikonZBurstCandidate, nikonBursts } from './nikonBursts.ts';
import type { StackInputs } from './stackInputs.ts';

type DisplayFiles = readonly DisplayFileEntry[];

interface Stack {
  kind: StackKind;
  key: string;
  /** At least two, the top first. */
  members: DisplayFiles;
}

const remembered = createMemoizer<DisplayFiles>();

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
    state.nikonBurstAutoStackingEnabled && state.fileMetadataMap,
  ];
  return remembered(from, () => stackFiles(files, state));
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

function stackFiles(files: readonly FileEntry[], state: StackInputs): DisplayFiles {
  const { mediaStacks, editVariantsByOriginalPath, nikonBurstAutoStackingEnabled } = state;
  if (mediaStacks.size + editVariantsByOriginalPath.size === 0 && !nikonBurstAutoStackingEnabled)
    return files;
  const related = selectFiles(files, (file) => canBeStacked(file, state));
  const families = editVariantFamilies(related, state);
  const entries = families.size > 0 ? related.flatMap((file) => families.get(file) ?? file) : related;
  const stackOf = stacksByMember(entries, state);
  if (stackOf.size === 0 && families.size === 0) return files;

  const shown = new Set<Stack>();
  const stackInPlaceOf = ({ filePath }: DisplayFileEntry) => {
    const stack = stackOf.get(filePath);
    if (!stack) return undefined;
    if (shown.has(stack)) return [];
    shown.add(stack);
    return entriesOf(stack, state.mediaStackExpandedIds);
  };
  return replaceFiles(files, (file) => {
    const family = families.get(file);
    return family ? family.flatMap((entry) => stackInPlaceOf(entry) ?? entry) : stackInPlaceOf(file);
  });
}

/** A quick test that lets stacking skip most files. */
function canBeStacked(file: FileEntry, state: StackInputs): boolean {
  return (
    state.mediaStackByFilePath.has(file.filePath) ||
    state.editVariantsByOriginalPath.has(file.filePath) ||
    (state.nikonBurstAutoStackingEnabled &&
      isNikonZBurstCandidate(file, state.fileMetadataMap.get(file.filePath)))
  );
}

/** Each file that has edit variants, followed by these. */
function editVariantFamilies(files: readonly FileEntry[], { editVariantsByOriginalPath }: StackInputs) {
  const families = new Map<FileEntry, DisplayFiles>();
  for (const file of files) {
    const variants = editVariantsByOriginalPath.get(file.filePath);
    if (variants)
      families.set(file, [file, ...variants.map((variant) => makeEditVariantFileEntry(file, variant))]);
  }
  return families;
}

/**
 * The stack of each file that is in one. A stack that the user made comes first, then that of a file's edit variants,
 * then its burst.
 */
function stacksByMember(files: DisplayFiles, state: StackInputs): ReadonlyMap<string, Stack> {
  const stackOf = new Map<string, Stack>();
  for (const stacksAmong of [manualStacks, editVariantStacks, burstStacks]) {
    const free = files.filter(({ filePath }) => !stackOf.has(filePath));
    for (const stack of stacksAmong(free, state))
      for (const { filePath } of stack.members) stackOf.set(filePath, stack);
  }
  return stackOf;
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

/** A stack that the user made keeps its files out of bursts, even while it isn't shown for want of a second file. */
function burstStacks(files: DisplayFiles, state: StackInputs): Stack[] {
  if (!state.nikonBurstAutoStackingEnabled) return [];
  const frames = files.filter((file) => !file.editVariant && !state.mediaStackByFilePath.has(file.filePath));
  return nikonBursts(frames, state.fileMetadataMap).flatMap((burst) =>
    automaticStack('nikon-burst', burst.key, burst.frames, state),
  );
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
  return [{ kind, key, members: [top, ...members.filter((member) => member !== top)] }];
}

function entriesOf({ kind, key, members }: Stack, expandedIds: ReadonlySet<string>): DisplayFiles {
  const memberFilePaths = members.map(({ filePath }) => filePath);
  const displayStackId = `${kind === 'manual' ? 'manual' : 'auto'}:${key}`;
  const isExpanded = expandedIds.has(displayStackId);
  return members.slice(0, isExpanded ? undefined : 1).map((member, index) => ({
    ...member,
    stackInfo: {
      displayStackId,
      stackKey: key,
      kind,
      topFilePath: memberFilePaths[0] ?? '',
      memberFilePaths,
      visibleCount: members.length,
      isTop: index === 0,
      isExpanded,
    },
  }));
}
