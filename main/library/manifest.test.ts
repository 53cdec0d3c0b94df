import path from 'node:path';
import vm from 'node:vm';
import { mapValues, pick } from 'es-toolkit';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { fileReader, filesOf } from '../../common/library/manifestFiles.ts';
import type { FileEntry } from '../../common/library/mediaFile.ts';
import { type FilesPart, receiveManifest } from '../../common/library/packedManifest.ts';
import { unpackFolder } from '../../common/library/packedPaths.ts';
import type { FileMetadata } from '../../common/metadata/fileMetadata.ts';
import { makeTemporaryFolder } from '../../common/testing/temporaryFolder.ts';
import {
  addCustomTagsToFiles,
  batchSetColorLabel,
  batchSetRating,
  closeLibrary,
  getOrganizeDb,
  getThumbnailDir,
  openLibrary,
  setCachedEntry,
  setCustomTagSettings,
  setScrubReady,
  setTimeOverrides,
  upsertPersistedFiles,
  writeUiStateSettings,
} from '../store/index.ts';
import { setUserDataFolder } from '../userDataFolder.ts';
import { currentListing, readLibraryAhead } from './listing.ts';
import { packManifest } from './manifest.ts';

let folder: string;
beforeEach(() => {
  folder = makeTemporaryFolder();
  setUserDataFolder(folder);
  openLibrary();
});
afterEach(() => closeLibrary());

const roots = [
  { folderPath: '/Photos', isOnline: true },
  { folderPath: '/Volumes/Card', isOnline: false },
];

/** Loads as a page does: the receiver runs from its text alone, and finds nothing else of ours. */
async function load() {
  const receive: typeof receiveManifest = vm.runInNewContext(`(${receiveManifest})`, {
    TextDecoder,
    Uint8Array,
  });
  const answers = packManifest(roots, currentListing());
  const ask = async (load: number) => ({ load, ...(await answers.next()).value });
  const parts: FilesPart[] = [];
  const manifest = await receive(ask)((part) => void parts.push(structuredClone(part)));

  const { metadataOf, thumbPathOf } = fileReader(structuredClone(manifest));
  const files = parts.flatMap((part) => filesOf(part).map((file, position) => ({ file, part, position })));
  const byPath = <Value>(read: (file: FileEntry, part: FilesPart, position: number) => Value | undefined) =>
    Object.fromEntries(
      files.flatMap(({ file, part, position }) => {
        const value = read(file, part, position);
        return value ? [[file.filePath, value]] : [];
      }),
    );
  return {
    folders: manifest.folders,
    files: files.map(({ file }) => file),
    thumbPaths: byPath(thumbPathOf),
    metadata: byPath(metadataOf),
    withStrip: parts.flatMap(({ withStrip }) => withStrip),
    marks: mapValues(pick(manifest, ['ratings', 'colorLabels', 'customTags']), (packed) =>
      Object.fromEntries(Object.entries(packed).flatMap(([folder, json]) => [...unpackFolder(folder, json)])),
    ),
  };
}

function list(...filePaths: string[]) {
  const files = filePaths.map((filePath, index) => ({
    filePath,
    hash: '',
    fileName: path.basename(filePath),
    fileSize: 2 ** 33 + index,
    mtime: 1714723502123.4568 + index,
    extension: path.extname(filePath).toLowerCase(),
    codecType: 'NEF',
    folderPath: '/Photos',
    mediaType: /\.m/.test(filePath) ? ('movie' as const) : ('still' as const),
  }));
  upsertPersistedFiles(files);
  return files;
}

function readFrom(filePath: string, metadata: object, thumbPath: string | null = null) {
  setCachedEntry({
    filePath,
    hash: '',
    fileSize: 1,
    mtime: 1,
    metadata: JSON.stringify(metadata),
    thumbPath,
  });
}

/** Every value differs from every other. */
const metadata: FileMetadata = {
  creationTime: '2024-05-03 09:15:02',
  cameraMake: 'FUJIFILM',
  cameraModel: 'X-T5',
  lensModel: 'XF "16" \\ 📷',
  focalLength: '16 mm',
  aperture: 'f/2.8',
  exposureTime: '1/500',
  iso: '',
  resolution: '7728x5152',
  fps: '25',
  codec: 'RAF',
  profile: 'Unknown (0x0120)',
  encoder: 'E',
  colorPrimaries: 'P',
  colorTransfer: 'T',
  durationSeconds: 1 / 3,
  burstGroupId: 4,
  fileNumber: 5,
  shutterCount: 6,
  afPoint: { x: 1, y: 2, w: 3, h: 4, imgW: 5, imgH: 6, areaMode: 'Zone' },
  orientation: 8,
  preRotated: false,
  focusDistance: '3.2 m',
};

it('brings each file as it is stored, whatever its name and values', async () => {
  const names = ['/Photos/a "b"\\ñ 🏔\n.raf', '/Photos/2/%_.mov', '/Volumes/Card/1.nef', '/Photos/2/1.nef'];
  const [odd = '', elsewhere = '', , unread = ''] = names;
  const files = list(...names);
  const thumbPath = path.join(getThumbnailDir(), 'a_thumb.jpg');
  readFrom(odd, metadata, thumbPath);
  // Records of earlier versions hold some texts as numbers.
  readFrom(elsewhere, { codec: 'MOV', resolution: '1x1', focusDistance: 3 }, '/elsewhere/b.jpg');
  setTimeOverrides([{ filePath: odd, overriddenCreationTime: '2024-05-03 10:15:02', source: 'manual' }]);
  setScrubReady(elsewhere);

  const manifest = await load();
  expect(manifest.folders).toEqual(['/Photos', '/Volumes/Card']);
  expect(manifest.files).toEqual(
    files.map(({ hash: _hash, folderPath: _root, ...file }) => ({
      ...file,
      isOffline: file.filePath.startsWith('/Volumes/Card/'),
    })),
  );
  expect(manifest.thumbPaths).toEqual({ [odd]: thumbPath, [elsewhere]: '/elsewhere/b.jpg' });
  expect(manifest.withStrip).toEqual([elsewhere]);
  // No list needs the focus point: whoever shows it reads the whole record.
  const { afPoint: _afPoint, ...listed } = metadata;
  expect(manifest.metadata[odd]).toMatchObject({
    ...listed,
    creationTime: '2024-05-03 10:15:02',
    creationTimeOverridden: true,
    profile: 'Astia (Soft)',
  });
  expect(manifest.metadata[elsewhere]).toMatchObject({ codec: 'MOV', lensModel: null, focusDistance: '3' });
  expect(manifest.metadata).not.toHaveProperty([unread]);
});

it('brings the marks of all photos, also of missing ones and edit variants', async () => {
  const [photo = '', drive = '', top = ''] = ['/Photos/a "b"/1.nef', 'D:\\2.nef', '/3.nef'];
  batchSetRating([photo, top], 3);
  batchSetRating([drive], 0);
  batchSetColorLabel([drive], 2);
  setCustomTagSettings({ tags: ['a', 'b'].map((id) => ({ id, code: id })) });
  addCustomTagsToFiles([photo], ['a', 'b']);
  expect((await load()).marks).toEqual({
    ratings: { [photo]: 3, [top]: 3 },
    colorLabels: { [drive]: 2 },
    customTags: { [photo]: ['a', 'b'] },
  });
});

it('fills incomplete index rows of the shown folder from the cache', async () => {
  const names = ['/Photos/2/1.nef', '/Photos/20/1.nef'];
  const [shown = '', hidden = ''] = names;
  list(...names);
  for (const filePath of names) readFrom(filePath, { ...metadata, focusDistance: 3 }, '/thumbnail.jpg');
  getOrganizeDb().exec('DELETE FROM file_index');
  writeUiStateSettings({ activeFolder: '/Photos/2' });

  const { metadata: known, thumbPaths } = await load();
  expect(known).toEqual({
    [shown]: expect.objectContaining({ profile: 'Astia (Soft)', iso: '', focusDistance: '3' }),
  });
  expect(thumbPaths).toEqual({ [shown]: '/thumbnail.jpg', [hidden]: '/thumbnail.jpg' });
});

it('brings a library without files', async () => {
  expect(await load()).toMatchObject({ files: [], metadata: {}, thumbPaths: {} });
});

it.each([
  ['serves while nothing changes', [], ['1.nef']],
  ['is read anew after a change', ['/Photos/2.nef'], ['1.nef', '2.nef']],
])('what was read ahead %s', async (_what, added, names) => {
  list('/Photos/1.nef');
  readLibraryAhead();
  list(...added);
  const { files } = await load();
  expect(files.map(({ fileName }) => fileName)).toEqual(names);
});
