import { afterEach, expect, it, vi } from 'vitest';
import { useFileStore } from '../../state/index.ts';
import { exampleFile, exampleWindow } from '../../state/testing/exampleWindow.ts';
import { followSelection } from './followSelection.ts';

const files = ['/a', '/b', '/c', '/d'].map((path) => exampleFile(path));
const select = (path: string) =>
  useFileStore.getState().setSelectedFile(files.find(({ filePath }) => filePath === path) ?? null);
const settled = () => new Promise((resolve) => setTimeout(resolve));

function openWindows({ previewIsOpen = true, answered = Promise.resolve() } = {}) {
  const { push, requests } = exampleWindow({
    previewIsViewerActive: () => true,
    videoPlayerClose: () => undefined,
    setPreviewFileIfOpen: () => answered.then(() => previewIsOpen),
    openPreviewWindow: () => undefined,
  });
  useFileStore.setState({ files, selectedFile: null, multiWindowEnabled: true });
  const end = followSelection();
  const shown = () => requests.filter(([name]) => /^(set|open)Preview/.test(name)).map(([, path]) => path);
  return { push, end, shown, requests };
}
afterEach(() => vi.unstubAllGlobals());

it('shows only the last of several quick selections in the preview window', async () => {
  const { end, shown } = openWindows();
  for (const path of ['/a', '/b', '/c']) select(path);
  await settled();
  expect(shown()).toEqual(['/c']);
  end();
});

it('does not send back what the preview window selects, and sends what is selected here next', async () => {
  const { push, end, shown } = openWindows();
  const scrollToRow = vi.fn();
  useFileStore.setState({ gridScrollToRow: scrollToRow, gridColumnCount: 2 });
  select('/c');
  await settled();

  push('onSelectionSet', { filePath: '/c' });
  push('onSelectionSet', { filePath: '/d' });
  expect(useFileStore.getState().selectedFile?.filePath).toBe('/d');
  expect(scrollToRow.mock.lastCall).toEqual([1]);
  await settled();
  expect(shown()).toEqual(['/c']);

  select('/c');
  await settled();
  expect(shown()).toEqual(['/c', '/c']);
  end();
});

it('keeps its selection when the preview window has moved on before it hears of that', async () => {
  const answered = Promise.withResolvers<void>();
  const { push, end } = openWindows({ answered: answered.promise });
  select('/a');
  await settled();
  push('onSelectionSet', { filePath: '/b' });
  expect(useFileStore.getState().selectedFile?.filePath).toBe('/a');
  answered.resolve();
  await settled();
  push('onSelectionSet', { filePath: '/b' });
  expect(useFileStore.getState().selectedFile?.filePath).toBe('/b');
  end();
});

it.each([
  ['the trash is shown', { trashMode: true }],
  ['another folder is shown', { activeFolder: '/other' }],
])(
  'selects nothing for a photo that is not listed, as while %s, so that the last one can be shown again',
  async (_, hiding) => {
    const { push, end, shown } = openWindows();
    select('/a');
    await settled();
    useFileStore.setState(hiding);
    push('onSelectionSet', { filePath: '/b' });
    expect(useFileStore.getState().selectedFile).toBeNull();
    select('/a');
    await settled();
    expect(shown()).toEqual(['/a', '/a']);
    useFileStore.setState({ trashMode: false, activeFolder: null });
    push('onSelectionSet', { filePath: '/b' });
    expect(useFileStore.getState().selectedFile?.filePath).toBe('/b');
    end();
  },
);

it('asks the player once for a clip that the viewer has opened, and for one that is selected', async () => {
  const clips = ['/x', '/y'].map((path) => exampleFile(path, { mediaType: 'movie' }));
  const { end, requests } = openWindows();
  useFileStore.setState({ files: clips, selectedFile: clips[0] ?? null });
  await settled();
  useFileStore.getState().navigateViewer(1);
  await settled();
  const opened = () => requests.flatMap(([name, path]) => (name === 'openNativeVideoPlayer' ? [path] : []));
  expect(opened()).toEqual(['/x', '/y']);

  // A double click.
  useFileStore.setState({ selectedFile: clips[0] ?? null });
  await settled();
  useFileStore.getState().openViewer(exampleFile('/x', { mediaType: 'movie' }));
  expect(opened()).toEqual(['/x', '/y', '/x']);
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 2000);
  useFileStore.getState().openViewer(exampleFile('/x', { mediaType: 'movie' }));
  expect(opened()).toEqual(['/x', '/y', '/x', '/x']);
  vi.restoreAllMocks();
  end();
});

it('opens the preview window for a still that nothing shows', async () => {
  const { end, shown } = openWindows({ previewIsOpen: false });
  select('/b');
  await settled();
  expect(shown()).toEqual(['/b', '/b']);
  end();
});
