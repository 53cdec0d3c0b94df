/*
 * Plays the arrival of metadata in 100 batches and computes the visible files anew after each.
 * This is done for every sort field, and the slowest field gives the value, so one slow order
 * cannot hide behind quick ones.
 */
import { UI_SORT_FIELDS } from '../common/settings/uiState.ts';
import { getCurrentVisibleFiles } from '../windows/state/list/index.ts';
import { type Figure, secondsOf } from './figure.ts';
import { bestTime, type FileListState } from './fileListState.ts';

const reports = 100;
const filesPerReport = 200;

export const figure: Figure = {
  name: `${reports} reports of ${filesPerReport} files' metadata, in the slowest order`,
  atMost: reports * 0.008,
  async measure() {
    let seconds = 0;
    for (const sortBy of UI_SORT_FIELDS)
      seconds = Math.max(
        seconds,
        await bestTime((state) => secondsOf(() => report({ ...state, sortBy })), 2),
      );
    return { seconds };
  },
};

/**
 * Covers the first 20,000 files: the first batch is 0 to 199, the last 19,800 to 19,999.
 */
function report(state: FileListState) {
  let { fileMetadataMap } = state;
  for (let start = 0; start < reports * filesPerReport; start += filesPerReport) {
    const read = state.files.slice(start, start + filesPerReport);
    // The map grows from batch to batch, so later reports sort with more metadata known.
    fileMetadataMap = fileMetadataMap.with(
      read.map(({ filePath, fileName }) => [filePath, { filePath, fileName, codec: 'NEF' }]),
    );
    getCurrentVisibleFiles({ ...state, fileMetadataMap });
  }
}
