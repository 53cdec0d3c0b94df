import type { FileEntry } from '../../../common/library/mediaFile.ts';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { type ChosenFilter, markFilters, metadataFilters, valueFilters } from './chosenFilters.ts';
import type { FileListInputs } from './fileListInputs.ts';
import { filesNamed } from './filesNamed.ts';
import { isFileInFolder } from './folderPaths.ts';
import type { Lookup } from './lookup.ts';
import { createMemory, haveSameItems } from './memory.ts';
import { selectFiles } from './selectFiles.ts';
import { sortFiles } from './sortFiles.ts';

type Files = readonly FileEntry[];

const scopes = createMemory<Files>(haveSameItems);
const passed = createMemory<Files>(haveSameItems);

/** The files that pass all filters, in the user's order. */
export function getFilteredAndSortedFiles(state: FileListInputs): Files {
  const files = filesInScope(state);
  return filesNamed(sortFiles(files, filesOfAnyName(files, state), state), state.filters.fileNamePattern);
}

/** The files that pass all filters, in the order of the library. */
export function getFilteredFiles(state: FileListInputs): Files {
  return filesNamed(filesOfAnyName(filesInScope(state), state), state.filters.fileNamePattern);
}

/** The files that pass all filters but those of values, in the order of the library. */
export function getFilesOfAnyValue(state: FileListInputs): Files {
  return filesNamed(filesOfAnyNameAndValue(filesInScope(state), state), state.filters.fileNamePattern);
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

/** Names are left to the end, so that typing one tries no other filter again. */
function filesOfAnyName(files: Files, state: FileListInputs): Files {
  return passingFiles(
    filesOfAnyNameAndValue(files, state),
    valueFilters(state.filters),
    state.fileMetadataMap,
  );
}

function filesOfAnyNameAndValue(files: Files, state: FileListInputs): Files {
  return passingFiles(passingFiles(files, markFilters(state)), metadataFilters(state), state.fileMetadataMap);
}

function passingFiles(
  files: Files,
  chosen: readonly ChosenFilter[],
  metadataMap?: Lookup<FileMetadata>,
): Files {
  if (chosen.length === 0) return files;
  return passed([files, metadataMap, ...chosen.flatMap(({ from }) => from)], () => {
    const tests = chosen.map(({ createTest }) => createTest());
    return selectFiles(files, (file) => {
      const metadata = metadataMap?.get(file.filePath);
      return tests.every((test) => test(file, metadata));
    });
  });
}
