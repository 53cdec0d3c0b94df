import { createMemoizer, haveSameItems } from '../../../common/base/memoize.ts';
import type { FileEntry } from '../../../common/library/mediaFile.ts';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { type ActiveFilter, markFilters, metadataFilters, valueFilters } from './activeFilters.ts';
import { selectFiles } from './fileArrays.ts';
import type { FileListInputs } from './fileListInputs.ts';
import { filterByName } from './filterByName.ts';
import { isFileInFolder } from './folderPaths.ts';
import type { Lookup } from './lookup.ts';
import { sortFiles } from './sortFiles.ts';

type Files = readonly FileEntry[];

const scopes = createMemoizer<Files>(haveSameItems);
const passed = createMemoizer<Files>(haveSameItems);

/** The files that pass all filters, in the user's order. */
export function getFilteredAndSortedFiles(state: FileListInputs): Files {
  const files = filesInScope(state);
  return filterByName(
    sortFiles(files, applyFiltersExceptName(files, state), state),
    state.filters.fileNamePattern,
  );
}

/** The files that pass all filters, in the order of the library. */
export function getFilteredFiles(state: FileListInputs): Files {
  return filterByName(applyFiltersExceptName(filesInScope(state), state), state.filters.fileNamePattern);
}

/** The files that pass all filters except the value filters, in the order of the library. */
export function getFacetBaseFiles(state: FileListInputs): Files {
  return filterByName(
    applyFiltersExceptNameAndValues(filesInScope(state), state),
    state.filters.fileNamePattern,
  );
}

/** The files of the chosen kind in the chosen folder. */
function filesInScope({ files, mediaMode, activeFolder }: FileListInputs): Files {
  if (mediaMode === 'all' && activeFolder === null) return files;
  return scopes([files, mediaMode, activeFolder], () =>
    selectFiles(
      files,
      ({ filePath, mediaType }) =>
        (mediaMode === 'all' || mediaType === mediaMode) &&
        (activeFolder === null || isFileInFolder(filePath, activeFolder)),
    ),
  );
}

/** The name filter runs last, so that typing a name does not rerun the other filters. */
function applyFiltersExceptName(files: Files, state: FileListInputs): Files {
  return applyActiveFilters(
    applyFiltersExceptNameAndValues(files, state),
    valueFilters(state.filters),
    state.fileMetadataMap,
  );
}

function applyFiltersExceptNameAndValues(files: Files, state: FileListInputs): Files {
  return applyActiveFilters(
    applyActiveFilters(files, markFilters(state)),
    metadataFilters(state),
    state.fileMetadataMap,
  );
}

function applyActiveFilters(
  files: Files,
  active: readonly ActiveFilter[],
  metadataMap?: Lookup<FileMetadata>,
): Files {
  if (active.length === 0) return files;
  return passed([files, metadataMap, ...active.flatMap(({ from }) => from)], () => {
    const tests = active.map(({ createTest }) => createTest());
    return selectFiles(files, (file) => {
      const metadata = metadataMap?.get(file.filePath);
      return tests.every((test) => test(file, metadata));
    });
  });
}
