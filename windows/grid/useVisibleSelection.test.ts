import { beforeEach, expect, it } from 'vitest';
import { type DisplayFileEntry, getCurrentVisibleFiles, saveUiState, useFileStore } from '../state/index.ts';
import { exampleFile, exampleWindow } from '../state/testing/exampleWindow.ts';
import { openStacksAroundSelection, selectionAmong } from './useVisibleSelection.ts';

const entry = (filePath: string): DisplayFileEntry => ({
  filePath,
  fileName: filePath,
  fileSize: 1,
  mtime: 0,
  extension: '.nef',
  codecType: 'NEF',
  mediaType: 'still',
});
const stackTop: DisplayFileEntry = {
  ...entry('top'),
  stackInfo: {
    displayStackId: 'manual:1',
    stackKey: '1',
    kind: 'manual',
    topFilePath: 'top',
    memberFilePaths: ['top', 'hidden'],
    visibleCount: 2,
    isTop: true,
    isExpanded: false,
  },
};

it.each<[string, string[], string | null, string[] | undefined, string | null | undefined]>([
  ['stays as it is while all is shown', ['a', 'top'], 'a', undefined, undefined],
  ['loses what has gone', ['a', 'gone'], 'gone', ['a'], null],
  ['moves from a hidden member to the top of its stack', ['hidden', 'a'], 'hidden', ['top', 'a'], 'top'],
])('the selection %s', (_, paths, current, selectedFiles, selectedFile) => {
  const store = { selectedFiles: new Set(paths), selectedFile: current === null ? null : entry(current) };
  const change = selectionAmong([entry('a'), stackTop], store);
  expect(change.selectedFiles && [...change.selectedFiles]).toEqual(selectedFiles);
  expect(change.selectedFile ? change.selectedFile.filePath : change.selectedFile).toBe(selectedFile);
});

it('takes the new name of an edit variant', () => {
  const selectedFile = { ...entry('a'), fileName: 'a · Edit 1' };
  const renamed = { ...entry('a'), fileName: 'a · Print' };
  expect(selectionAmong([renamed], { selectedFile, selectedFiles: new Set(['a']) })).toEqual({
    selectedFile: renamed,
  });
});

const { getState, setState, getInitialState } = useFileStore;
const shown = () =>
  getCurrentVisibleFiles(getState())
    .map(({ fileName }) => fileName)
    .join('');

/** Reports the metadata of frames of one burst. */
function read(names: string): void {
  const burst = { cameraMake: 'NIKON', cameraModel: 'NIKON Z 8', burstGroupId: 7 };
  const metadata = { ...burst, creationTime: '2024-05-01T10:00:00' };
  getState().batchSetFileMetadata([...names].map((filePath) => ({ filePath, metadata })));
}

beforeEach(() => {
  exampleWindow();
  setState({ ...getInitialState(), filePathIndex: new Map(), nikonBurstAutoStackingEnabled: true });
  getState().addFiles([...'abcd'].map((name) => exampleFile(name)));
});

it.each<[string, string, () => void, string]>([
  ['opens around a selected frame as it forms', 'c', () => read('abc'), 'abcd'],
  ['opens also when nothing else is listed', 'ac', () => read('abcd'), 'abcd'],
  [
    'opens when a search ends that has found one of its frames',
    'c',
    () => {
      getState().setFileNamePattern('c');
      read('abc');
      getState().setFileNamePattern('');
    },
    'abcd',
  ],
  ['stays closed around its selected top', 'a', () => read('abc'), 'ad'],
  [
    'stays closed when all files are selected',
    'abcd',
    () => {
      read('ab');
      read('c');
    },
    'ad',
  ],
  [
    'stays closed once the user has closed it',
    'c',
    () => {
      read('abc');
      getState().setVisibleMediaStacksExpanded(false);
      read('d');
    },
    'a',
  ],
])('a burst %s', (_, selected, act, listed) => {
  const stop = openStacksAroundSelection();
  setState({ selectedFile: exampleFile(selected.at(-1) ?? ''), selectedFiles: new Set(selected) });
  act();
  expect(shown()).toBe(listed);
  stop();
});

it('opens the stack of the file that was selected in the last run', () => {
  read('abc');
  setState({ pendingSelectedFilePath: 'c' });
  openStacksAroundSelection()();
  expect(shown()).toBe('abcd');
});

it('opens the stack of the shown photo in the preview window, without closing others in the main window', () => {
  const { requests } = exampleWindow({}, { address: 'kivoma-app://app/preview.html' });
  saveUiState();
  const stop = openStacksAroundSelection();
  setState({ selectedFile: exampleFile('c') });
  read('abc');
  requests.length = 0;
  saveUiState();
  expect([shown(), requests]).toEqual(['abcd', [['saveUiState', { selectedFilePath: 'c' }]]]);
  stop();
});
