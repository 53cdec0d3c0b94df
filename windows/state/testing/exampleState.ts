import { normalizeCustomTagSettings } from '../../../common/library/customTags.ts';
import type { FileEntry } from '../../../common/library/mediaFile.ts';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { DEFAULT_UI_STATE } from '../../../common/settings/uiState.ts';
import type { FileListInputs } from '../list/fileListInputs.ts';
import { createDefaultFilters, type FilterState } from '../list/filterState.ts';
import type { StackInputs } from '../list/stackInputs.ts';
import { exampleFile } from './exampleWindow.ts';

/** A file with what is known of it. */
export interface Example extends Partial<FileEntry> {
  metadata?: FileMetadata;
}

/** A store of some files, by their names or paths, for tests. Names alone lie in "/photos". */
export function exampleState(
  examples: Readonly<Record<string, Example>>,
  {
    filters,
    ...values
  }: Partial<Omit<FileListInputs, 'filters'> & StackInputs> & { filters?: Partial<FilterState> } = {},
): FileListInputs & StackInputs {
  const entries = Object.entries(examples).map(([name, { metadata, ...file }]) => {
    const filePath = name.includes('/') ? name : `/photos/${name}`;
    return { file: exampleFile(filePath, file), metadata };
  });
  return {
    ...DEFAULT_UI_STATE,
    files: entries.map(({ file }) => file),
    filters: { ...createDefaultFilters(), ...filters },
    fileMetadataMap: new Map(
      entries.flatMap(({ file, metadata }) => (metadata ? [[file.filePath, metadata]] : [])),
    ),
    metadataStatusMap: new Map(),
    acquisitionStatusMap: new Map(),
    thumbPathMap: new Map(),
    fileRatings: new Map(),
    settledRatings: new Map(),
    fileColorLabels: new Map(),
    fileCustomTags: new Map(),
    customTagSettings: normalizeCustomTagSettings({ enabled: true }),
    fileLuts: new Map(),
    critiquedFilePaths: new Set(),
    editedFilePaths: new Set(),
    gpxFilePaths: new Set(),
    mediaStacks: new Map(),
    mediaStackByFilePath: new Map(),
    mediaStackExpandedIds: new Set(),
    mediaAutoStackTopPaths: new Map(),
    mediaAutoStackIgnoredKeys: new Set(),
    editVariantsByOriginalPath: new Map(),
    ...values,
  };
}

export const namesOf = (files: readonly FileEntry[]) => files.map(({ fileName }) => fileName).join(' ');
