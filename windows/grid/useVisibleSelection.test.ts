import { expect, it } from 'vitest';
import type { DisplayFileEntry } from '../state/index.ts';
import { selectionAmong } from './useVisibleSelection.ts';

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
