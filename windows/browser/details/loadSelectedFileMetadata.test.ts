/*
 * Runs `loadSelectedFileMetadata`, and the watcher that starts it by itself, against the real
 * store and an example window that answers requests and records them. The cases check three things
 * together: which requests go out and in what order, which record ends up in the store, and
 * whether the loading mark is cleared. The store is shared by all cases, so it is reset before
 * each one, with the same file selected.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { useFileStore } from '../../state/index.ts';
import { exampleFile, exampleWindow } from '../../state/testing/exampleWindow.ts';
import { autoLoadSelectedMetadata } from './autoLoadSelectedMetadata.ts';
import { loadSelectedFileMetadata } from './loadSelectedFileMetadata.ts';

const { getState, setState, getInitialState } = useFileStore;
const file = exampleFile('/v/a.nef');
/**
 * A full record even for a Nikon: `focusDistance: null` says that the distance was looked for,
 * while `undefined` says that it never was.
 */
const full: FileMetadata = {
  fileName: 'a.nef',
  filePath: '/v/a.nef',
  fileSize: 1,
  codec: 'NEF',
  resolution: '6000x4000',
  cameraMake: 'NIKON CORPORATION',
  focusDistance: null,
};
const partial: FileMetadata = { ...full, focusDistance: undefined, _partialFromIndex: true };
/**
 * Carries no partial mark, so only the absent focus distance of a Nikon still keeps it from
 * counting as full.
 */
const old: FileMetadata = { ...full, focusDistance: undefined };
/**
 * Differs from `full` by its `iso`, which shows whether a record came from the file or from the
 * library.
 */
const read: FileMetadata = { ...full, iso: '100' };
const unreadable: FileMetadata = { ...full, resolution: 'Unknown', extractionFailed: true };

// The file has to be the selected one, or the loader would leave `metadataLoading` alone.
beforeEach(() => setState({ ...getInitialState(), selectedFile: file }));

const know = (metadata?: FileMetadata) =>
  metadata && getState().batchSetFileMetadata([{ filePath: file.filePath, metadata }]);
const known = () => getState().fileMetadataMap.get(file.filePath);

// `known` is in the store beforehand, `stored` is the library's answer, `asked` lists the requests
// in order, and `shown` is the record that is left at the end.
it.each<[string, { known?: FileMetadata; stored?: FileMetadata; asked: string[]; shown: FileMetadata }]>([
  ['what is known in full', { known: full, asked: [], shown: full }],
  ['the record of the library', { known: partial, stored: full, asked: ['getMetadataBatch'], shown: full }],
  ['the file, when nothing is known', { asked: ['getMetadataBatch', 'getMetadata'], shown: read }],
  [
    'the file, when an earlier version read less of it',
    { known: partial, stored: old, asked: ['getMetadataBatch', 'getMetadata'], shown: read },
  ],
  [
    'the file, when it could not be read before',
    { known: unreadable, stored: unreadable, asked: ['getMetadataBatch', 'getMetadata'], shown: read },
  ],
])('takes the details from %s', async (_, { known: before, stored, asked, shown }) => {
  const { requests } = exampleWindow({
    // An empty answer makes the lookup by path `undefined`, which sends the loader on to the file.
    getMetadataBatch: () => (stored ? { [file.filePath]: stored } : {}),
    getMetadata: () => read,
  });
  know(before);
  await loadSelectedFileMetadata(file);
  expect(requests.map(([name]) => name)).toEqual(asked);
  expect(known()).toEqual(shown);
  expect(getState().metadataLoading).toBe(false);
});

it('asks nothing of a drive that is away, also when it went after the file was selected', async () => {
  const { requests } = exampleWindow();
  // No folder has a status yet, so the file's own `isOffline` decides. In the second call the
  // folder's status does, and even `forceRefresh` doesn't get past it.
  await loadSelectedFileMetadata({ ...file, isOffline: true });
  getState().addFolders(['/v']);
  getState().setFilesOfflineByFolder('/v');
  await loadSelectedFileMetadata(file, { forceRefresh: true });
  expect(requests).toEqual([]);
});

it('reads the file again, from the ground when the library is to forget it', async () => {
  const { requests } = exampleWindow({ clearMetadataCache: () => {}, getMetadata: () => read });
  know(unreadable);
  await loadSelectedFileMetadata(file, { clearCache: true });
  // The order matters: the library forgets its record before the file is read. `getMetadataBatch`
  // is missing because a stored record isn't wanted here.
  expect(requests).toEqual([
    ['clearMetadataCache', [file.filePath]],
    ['getMetadata', file.filePath],
  ]);
  expect(known()).toEqual(read);
});

it('says when a file has no metadata, and when it could not be asked', async () => {
  exampleWindow({ getMetadata: () => null });
  await loadSelectedFileMetadata(file, { forceRefresh: true });
  expect(getState()).toMatchObject({ metadataLoading: false });
  expect(getState().metadataStatusMap.get(file.filePath)).toBe('noData');

  const complaint = vi.spyOn(console, 'error').mockImplementation(() => {});
  // The loader catches the rejection itself, so the call below still resolves and the loading mark
  // is cleared after the `catch`.
  exampleWindow({ getMetadata: () => Promise.reject(new Error('gone')) });
  await loadSelectedFileMetadata(file, { forceRefresh: true });
  expect(complaint).toHaveBeenCalledOnce();
  expect(getState().metadataLoading).toBe(false);
});

it('keeps an answer that comes late, and leaves alone what has been selected since', async () => {
  // Holds the answer back until the selection has changed.
  const answer = Promise.withResolvers<FileMetadata>();
  exampleWindow({ getMetadata: () => answer.promise });
  const loading = loadSelectedFileMetadata(file, { forceRefresh: true });
  // `metadataLoading: true` stands for the load of the second file, which the late end of the
  // first must not clear.
  setState({ selectedFile: exampleFile('/v/b.nef'), metadataLoading: true });
  answer.resolve(read);
  await loading;
  expect(known()).toEqual(read);
  expect(getState().metadataLoading).toBe(true);
});

it('asks for whatever is selected, and once more when its drive is back', async () => {
  const { requests } = exampleWindow({ getMetadataBatch: () => ({ [file.filePath]: full }) });
  getState().addFolders(['/v']);
  getState().setFilesOfflineByFolder('/v');
  // With nothing selected at the start, the requests can only come from the changes that follow.
  setState({ selectedFile: null });
  const end = autoLoadSelectedMetadata();
  setState({ selectedFile: file });
  expect(requests).toEqual([]);
  getState().setFilesOnlineByFolder('/v');
  // Nothing hands the test a promise for this load, so it polls the store until the record is
  // there.
  await vi.waitFor(() => expect(known()).toEqual(full));
  expect(requests).toEqual([['getMetadataBatch', [file.filePath]]]);
  end();
});
