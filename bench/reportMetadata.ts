import { getCurrentVisibleFiles } from '../windows/state/list/index.ts';
import { type Figure, secondsOf } from './figure.ts';
import { bestTime, type FileListState } from './fileListState.ts';

const reports = 100;
const filesPerReport = 200;

export const figure: Figure = {
  name: `${reports} reports of ${filesPerReport} files' metadata`,
  atMost: reports * 0.008,
  measure: async () => ({ seconds: await bestTime((state) => secondsOf(() => report(state))) }),
};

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
