import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { dialogQueue } from '../../dialogs/index.ts';
import { type FileStore, useFileStore } from '../../state/index.ts';
import { exampleFile, exampleWindow } from '../../state/testing/exampleWindow.ts';
import { removeFolder } from './removeFolder.ts';

const initial = useFileStore.getState();
beforeEach(() => useFileStore.setState({ ...initial, currentFolders: ['/card'] }));
afterEach(() => vi.unstubAllGlobals());

it.each<[string, isAgreed: boolean, meanwhile: Partial<FileStore>, isRemoved: boolean]>([
  ['the user agrees', true, {}, true],
  ['the user would rather keep it', false, {}, false],
  ['a scan has begun meanwhile', true, { isScanning: true }, true],
  ['its disk has come back under another name', true, { currentFolders: ['/card 1'] }, false],
])('removes a folder only as the user has agreed: %s', async (_when, isAgreed, meanwhile, isRemoved) => {
  const { requests } = exampleWindow({ persistFolderRemove: () => undefined });
  const removal = removeFolder('/card', 3);
  useFileStore.setState(meanwhile);
  dialogQueue.getState()[0]?.answer(isAgreed);
  await removal;
  expect(requests).toEqual(isRemoved ? [['persistFolderRemove', '/card']] : []);
});

it('says where the photos of a folder inside another stay', async () => {
  const { requests } = exampleWindow({ persistFolderRemove: () => undefined });
  useFileStore.setState({ currentFolders: ['/photos', '/photos/2024', '/photos/2024/May'] });
  const removal = removeFolder('/photos/2024/May', 3);
  const [question] = dialogQueue.getState();
  expect(question?.text((key, ...values) => key + JSON.stringify(values))).toBe(
    'folder.removeInnerConfirm[{"name":"May","outer":"2024"}]',
  );
  question?.answer(true);
  await removal;
  expect(requests).toEqual([['persistFolderRemove', '/photos/2024/May']]);
});

it('forgets what a running scan has found until the folder was removed', async () => {
  exampleWindow({
    persistFolderRemove: () => useFileStore.getState().addFiles([exampleFile('/card/1.nef')]),
  });
  const removal = removeFolder('/card', 3);
  dialogQueue.getState()[0]?.answer(true);
  await removal;
  expect(useFileStore.getState().files).toEqual([]);
});

it('shows what the library has kept of a folder that is added again while it is being removed', async () => {
  const { requests } = exampleWindow({
    persistFolderRemove: () => useFileStore.setState({ currentFolders: ['/card'] }),
    getLibraryRecords: () => new Promise(() => {}),
  });
  const removal = removeFolder('/card', 3);
  dialogQueue.getState()[0]?.answer(true);
  await removal;
  expect(requests.at(-1)).toEqual(['getLibraryRecords']);
});

it('keeps a folder when its photo stays open in the preview window, whose edit could not be saved', async () => {
  const { requests } = exampleWindow({ closePreviewWindow: () => false });
  useFileStore.setState({ selectedFile: exampleFile('/card/1.nef') });
  const removal = removeFolder('/card', 3);
  dialogQueue.getState()[0]?.answer(true);
  await removal;
  expect([requests, useFileStore.getState().currentFolders]).toEqual([[['closePreviewWindow']], ['/card']]);
});
