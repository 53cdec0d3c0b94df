import type { FileEntry } from '../../../common/mediaFile.ts';
import { type DisplayFileEntry, makeEditVariantFileEntry, type StackKind } from './displayFile.ts';
import type { FileListInputs } from './fileListInputs.ts';
import { getFilteredAndSortedFiles } from './filteredFiles.ts';
import { createMemory } from './memory.ts';
import { nikonBursts } from './nikonBursts.ts';
import type { StackInputs } from './stackInputs.ts';

type DisplayFiles = readonly DisplayFileEntry[];

interface Stack {
  kind: StackKind;
  key: string;
  /** At least two, the top first. */
  members: DisplayFiles;
}

const remembered = createMemory<DisplayFiles>();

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
  return remembered(from, () => {
    const displayFiles = withEditVariants(files, state);
    const stackOf = stacksByMember(displayFiles, state);
    return stackOf.size === 0 ? displayFiles : withStacks(displayFiles, stackOf, state.mediaStackExpandedIds);
  });
}

function withEditVariants(files: DisplayFiles, { editVariantsByOriginalPath }: StackInputs): DisplayFiles {
  if (editVariantsByOriginalPath.size === 0) return files;
  return files.flatMap((file) => {
    const variants = editVariantsByOriginalPath.get(file.filePath);
    return variants ? [file, ...variants.map((variant) => makeEditVariantFileEntry(file, variant))] : file;
  });
}

/** A file belongs to one stack: before all others to one that the user made, and to its variants before its burst. */
function stacksByMember(files: DisplayFiles, state: StackInputs): ReadonlyMap<string, Stack> {
  const stackOf = new Map<string, Stack>();
  const isFree = ({ filePath }: DisplayFileEntry) => !stackOf.has(filePath);
  for (const stacksAmong of [manualStacks, editVariantStacks, burstStacks])
    for (const stack of stacksAmong(files, state, isFree))
      for (const { filePath } of stack.members) stackOf.set(filePath, stack);
  return stackOf;
}

type IsFree = (file: DisplayFileEntry) => boolean;

function manualStacks(files: DisplayFiles, { mediaStacks, mediaStackByFilePath }: StackInputs): Stack[] {
  if (mediaStacks.size === 0) return [];
  const stacked = files.filter(({ filePath }) => mediaStackByFilePath.has(filePath));
  const listed = Map.groupBy(stacked, ({ filePath }) => mediaStackByFilePath.get(filePath));
  return [...listed].flatMap(([stackId = '', members]) =>
    stack('manual', stackId, members, mediaStacks.get(stackId)?.topFilePath),
  );
}

function editVariantStacks(files: DisplayFiles, state: StackInputs, isFree: IsFree): Stack[] {
  const { editVariantsByOriginalPath } = state;
  if (editVariantsByOriginalPath.size === 0) return [];
  const originalOf = ({ filePath, editVariant }: DisplayFileEntry) =>
    editVariant?.originalFilePath ?? filePath;
  const related = files.filter((file) => editVariantsByOriginalPath.has(originalOf(file)) && isFree(file));
  return [...Map.groupBy(related, originalOf)].flatMap(([originalPath, family]) => {
    const hasOriginal = !family[0]?.editVariant;
    return hasOriginal ? automaticStack('edit-variant', `edit-variant|${originalPath}`, family, state) : [];
  });
}

/** A stack that the user made keeps its files out of bursts, even while it isn't shown for want of a second file. */
function burstStacks(files: DisplayFiles, state: StackInputs, isFree: IsFree): Stack[] {
  if (!state.nikonBurstAutoStackingEnabled) return [];
  const frames = files.filter(
    (file) => !file.editVariant && !state.mediaStackByFilePath.has(file.filePath) && isFree(file),
  );
  return nikonBursts(frames, state.fileMetadataMap).flatMap((burst) =>
    automaticStack('nikon-burst', burst.key, burst.frames, state),
  );
}

function automaticStack(kind: StackKind, key: string, members: DisplayFiles, state: StackInputs): Stack[] {
  if (state.mediaAutoStackIgnoredKeys.has(key)) return [];
  return stack(kind, key, members, state.mediaAutoStackTopPaths.get(key));
}

/** None of fewer than two members. */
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

function withStacks(
  files: DisplayFiles,
  stackOf: ReadonlyMap<string, Stack>,
  expandedIds: ReadonlySet<string>,
): DisplayFiles {
  const shown = new Set<Stack>();
  return files.flatMap((file) => {
    const stack = stackOf.get(file.filePath);
    if (!stack) return file;
    if (shown.has(stack)) return [];
    shown.add(stack);
    return entriesOf(stack, expandedIds);
  });
}

function entriesOf({ kind, key, members }: Stack, expandedIds: ReadonlySet<string>): DisplayFiles {
  const memberFilePaths = members.map(({ filePath }) => filePath);
  const displayStackId = `${kind === 'manual' ? 'manual' : 'auto'}:${key}`;
  const isExpanded = expandedIds.has(displayStackId);
  return members.slice(0, isExpanded ? undefined : 1).map((member, place) => ({
    ...member,
    stackInfo: {
      displayStackId,
      stackKey: key,
      kind,
      topFilePath: memberFilePaths[0] ?? '',
      memberFilePaths,
      visibleCount: members.length,
      isTop: place === 0,
      isExpanded,
    },
  }));
}
