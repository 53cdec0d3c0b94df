/*
 * Times how long getCurrentVisibleFiles takes to make the list of 100,000 files anew after a
 * change: a filter, a letter in the name search, a sort order or a batch of metadata. Each measure
 * hands its work to bestTime, which makes one state, prepares it before each run and gives the
 * work a copy. The work may prepare more by itself, and answers only the seconds of the part that
 * counts. Files and metadata are computed from a running number, so each run of the bench has the
 * same input.
 */
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import type { FileEntry } from '../common/library/mediaFile.ts';
import type { FileMetadata } from '../common/metadata/fileMetadata.ts';
import { DEFAULT_UI_STATE, UI_SORT_FIELDS } from '../common/settings/uiState.ts';
import {
  createDefaultFilters,
  type FileListInputs,
  getCurrentVisibleFiles,
  type StackInputs,
  type TrashInputs,
} from '../windows/state/list/index.ts';
import { PathMap } from '../windows/state/pathMap.ts';
import { type Figures, secondsOf } from './figure.ts';

const occasions = ['京都の桜', '花火大会', 'Wedding', 'ガラス工房', 'Coast and mountains', '富士山'];
const firstDay = Date.UTC(2019, 0, 1, 9);
const day = 24 * 60 * 60 * 1000;
/**
 * 100,000 files make 400 days. makeMetadata has the same 400 in its remainder, so the two must
 * change together.
 */
const filesPerDay = 250;

type FileListState = FileListInputs & StackInputs & TrashInputs & { fileMetadataMap: PathMap<FileMetadata> };

// The flag must be set before the new context is made: V8 adds `gc` to the globals of a context
// when it creates it, so the context that already runs doesn't get one.
setFlagsFromString('--expose-gc');
const collectGarbage: () => void = runInNewContext('gc');

/**
 * What some work on 100,000 files takes in a window that shows them: the best of several runs, since the first ones are
 * compiled, and others use the machine too. Before each run a file's metadata change and the list is shown in the other
 * direction, so that nothing that was made from metadata can be used again.
 */
async function bestTime(work: (state: FileListState) => Promise<number>, runs = 10): Promise<number> {
  const state = makeFileListState();
  let seconds = Number.POSITIVE_INFINITY;
  // Each run empties the metadata of another file, so no two runs share a changed map.
  for (const { filePath } of state.files.slice(0, runs)) {
    const fileMetadataMap = state.fileMetadataMap.with([[filePath, {}]]);
    getCurrentVisibleFiles({ ...state, fileMetadataMap, sortBy: 'date', sortOrder: 'desc' });
    // This call sees the original map again, so the work that follows differs from the call just
    // before it in its metadata, whatever else it changes.
    getCurrentVisibleFiles(state);
    // Garbage from the preparation is collected now, so that its collection is less likely to fall
    // into the measured time.
    collectGarbage();
    seconds = Math.min(seconds, await work({ ...state, fileMetadataMap }));
  }
  return seconds;
}

/** What a window's store holds: a folder a day, some with Japanese names. */
function makeFileListState(): FileListState {
  const files = Array.from({ length: 100_000 }, (_, number) => makeFile(number));
  return {
    ...DEFAULT_UI_STATE,
    files,
    filters: createDefaultFilters(),
    fileMetadataMap: PathMap.of(files.map((file, number) => [file.filePath, makeMetadata(file, number)])),
    metadataStatusMap: new PathMap(),
    acquisitionStatusMap: new PathMap(),
    thumbPathMap: PathMap.of(files.map(({ filePath }, number) => [filePath, `/thumbnails/${number}.jpg`])),
    fileRatings: PathMap.of(
      files.filter((_, number) => number % 7 === 0).map(({ filePath }) => [filePath, 3]),
    ),
    settledRatings: new PathMap(),
    fileColorLabels: new PathMap(),
    fileCustomTags: new PathMap(),
    customTagSettings: { enabled: false, numberShortcutSwapEnabled: false, tags: [] },
    fileLuts: new PathMap(),
    critiquedFilePaths: new Set(),
    editedFilePaths: new Set(),
    gpxFilePaths: new Set(),
    mediaStacks: new Map(),
    mediaStackByFilePath: new Map(),
    mediaStackExpandedIds: new Set(),
    mediaAutoStackTopPaths: new Map(),
    mediaAutoStackIgnoredKeys: new Set(),
    editVariantsByOriginalPath: new Map(),
    trashMode: false,
    trashEntries: [],
    activeTrashUnit: null,
    activeTrashDate: null,
  };
}

/**
 * File 1009, for example, belongs to day 4, which is a named day, and its last digit is 9, so it
 * becomes `2023/4 Coast and mountains/Coast and mountains_1009.MOV`. File names repeat after
 * 10,000 files, but paths stay unique, because the folder has the day's number and the 250 files
 * of a day differ in their last four digits.
 */
function makeFile(number: number): FileEntry {
  const dayNumber = Math.floor(number / filesPerDay);
  const occasion = occasions[dayNumber % occasions.length] ?? '';
  const isNamed = dayNumber % 4 === 0;
  const name = `${isNamed ? occasion : 'DSC'}_${String(number % 10_000).padStart(4, '0')}`;
  const isClip = number % 10 === 9;
  const fileName = name + (isClip ? '.MOV' : '.NEF');
  return {
    filePath: `/Volumes/Photos/Archive/${2019 + (dayNumber % 7)}/${dayNumber} ${occasion}/${fileName}`,
    fileName,
    fileSize: 50_000_000 + number,
    mtime: firstDay + number,
    extension: isClip ? '.mov' : '.nef',
    codecType: isClip ? 'MOV' : 'NEF',
    mediaType: isClip ? 'movie' : 'still',
  };
}

function makeMetadata({ filePath, fileName, fileSize, mediaType }: FileEntry, number: number): FileMetadata {
  // The days come in no order, and two cameras took turns.
  const taken =
    firstDay +
    ((Math.floor(number / filesPerDay) * 149) % 400) * day +
    ((number * 97) % filesPerDay) * 60_000;
  return {
    fileName,
    filePath,
    fileSize,
    creationTime: new Date(taken).toISOString().slice(0, 19).replace('T', ' '),
    cameraMake: 'NIKON CORPORATION',
    cameraModel: number % 3 === 0 ? 'NIKON Z 8' : 'NIKON Z6_3',
    lensModel: number % 2 === 0 ? 'NIKKOR Z 24-120mm f/4 S' : 'NIKKOR Z 100-400mm f/4.5-5.6 VR S',
    focalLength: `${24 + (number % 96)} mm`,
    aperture: 'f/5.6',
    exposureTime: '1/500',
    iso: String(100 * (1 + (number % 64))),
    codec: mediaType === 'movie' ? 'hvc1' : 'NEF',
    resolution: mediaType === 'movie' ? '3840x2160' : '8256x5504',
    fps: mediaType === 'movie' ? '59.94' : '',
    colorTransfer: mediaType === 'movie' ? 'arib-std-b67' : null,
  };
}

const reports = 100;
const filesPerReport = 200;

export const figures = {
  changeFilter: {
    name: 'Choose a lens among 100,000 files',
    atMost: 0.06,
    // Every even file number has this lens, so about half of the files stay in the list.
    measure: async () => ({
      value: await bestTime((state) => {
        const filters = { ...state.filters, lens: ['NIKKOR Z 24-120mm f/4 S'] };
        return secondsOf(() => getCurrentVisibleFiles({ ...state, filters }));
      }),
    }),
  },
  /** The first letter of a name takes longest. Further letters search only the files that matched before. */
  typeFileName: {
    name: 'Type the first letter of a name, of 100,000',
    atMost: 1 / 60,
    measure: async () => ({
      value: await bestTime((state) => {
        const type = (fileNamePattern: string) =>
          getCurrentVisibleFiles({ ...state, filters: { ...state.filters, fileNamePattern } });
        // Searching for "n" goes untimed. Since "d" doesn't continue it, the measured search can't
        // start from what "n" matched and has to go through all files.
        type('n');
        return secondsOf(() => type('d'));
      }),
    }),
  },
  sortByCaptureTime: {
    name: 'Sort 100,000 files by capture time',
    atMost: 0.15,
    measure: async () => ({
      value: await bestTime((state) => secondsOf(() => getCurrentVisibleFiles({ ...state, sortBy: 'date' }))),
    }),
  },
  reportMetadata: {
    name: `${reports} reports of ${filesPerReport} files' metadata, in the slowest order`,
    atMost: reports * 0.008,
    // The slowest sort field counts, but each field enters with the better of its two runs, so
    // that one disturbed run doesn't decide the figure.
    async measure() {
      let seconds = 0;
      for (const sortBy of UI_SORT_FIELDS)
        seconds = Math.max(
          seconds,
          await bestTime((state) => secondsOf(() => report({ ...state, sortBy })), 2),
        );
      return { value: seconds };
    },
  },
} satisfies Figures;

/**
 * Replaces the metadata of the first 20,000 files in 100 steps and makes the list after each step,
 * as `start` goes from 0 to 19,800. Each step builds on the map of the one before, so the reports
 * add up. The new entries have no capture time, lens or camera.
 */
function report(state: FileListState) {
  let { fileMetadataMap } = state;
  for (let start = 0; start < reports * filesPerReport; start += filesPerReport) {
    const read = state.files.slice(start, start + filesPerReport);
    fileMetadataMap = fileMetadataMap.with(
      read.map(({ filePath, fileName }) => [filePath, { filePath, fileName, codec: 'NEF' }]),
    );
    getCurrentVisibleFiles({ ...state, fileMetadataMap });
  }
}
