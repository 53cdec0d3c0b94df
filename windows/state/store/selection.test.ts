import { beforeEach, expect, it } from 'vitest';
import { exampleFile } from '../testing/exampleWindow.ts';
import { useFileStore } from './fileStore.ts';
import { NOTHING_SELECTED, selectOnly } from './selection.ts';

const { getState, setState, getInitialState } = useFileStore;
const [a, b, c] = [exampleFile('a'), exampleFile('b'), exampleFile('c')];

beforeEach(() => setState({ ...getInitialState(), files: [a, b, c] }));

it.each<[string, selected: string[], current: string | undefined]>([
  ['b', ['a', 'b'], 'a'],
  ['b b', ['a'], 'a'],
  ['b c a', ['b', 'c'], 'c'],
  ['a', [], undefined],
  ['a b c', ['b', 'c'], 'b'],
])(
  'after a click on a, and with Command on %s, one of the selected is current',
  (more, selected, current) => {
    setState(selectOnly(a));
    for (const path of more.split(' ')) getState().toggleFileSelection(path);
    expect([...getState().selectedFiles]).toEqual(selected);
    expect(getState().selectedFile?.filePath).toBe(current);
  },
);

it('has a current file again once a range is selected', () => {
  setState(selectOnly(a));
  getState().toggleFileSelection('a');
  getState().setRangeSelection('c', [a, b, c]);
  expect([...getState().selectedFiles]).toEqual(['a', 'b', 'c']);
  expect(getState().selectedFile).toBe(c);
});

it.each([
  ['the file that was selected last, as with an arrow key', selectOnly(b), ['b', 'c']],
  ['the clicked file when nothing was selected', NOTHING_SELECTED, ['c']],
])('begins a range at %s', (_, selected, range) => {
  getState().toggleFileSelection('a');
  setState(selected);
  getState().setRangeSelection('c', [a, b, c]);
  expect([...getState().selectedFiles]).toEqual(range);
});
