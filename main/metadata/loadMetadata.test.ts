import { chmodSync, readFileSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import sharp from 'sharp';
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { addPage, removePage } from '../../bridge/main/index.ts';
import type { FileMetadata } from '../../common/metadata/fileMetadata.ts';
import { writeProgram } from '../../common/testing/programs.ts';
import { realProgramSystem, setProgramSystem } from '../programs/index.ts';
import {
  addPersistedFolder,
  getAllRatings,
  getCachedEntryReadOnly,
  parseStoredMetadata,
  removePersistedFolder,
  setCachedEntry,
  setCachedThumbnail,
  setGpxAssignments,
  setRating,
  setTimeOverrides,
} from '../store/index.ts';
import { clearMetadata, removePositions } from './clearMetadata.ts';
import { loadMetadataBatchFromMain } from './loadMetadataBatch.ts';
import { loadSingleMetadata } from './loadSingleMetadata.ts';
import { withLibrary } from './testing/exampleLibrary.ts';

const fileAt = withLibrary();

async function takePhoto(name: string, model = 'Z 8', rating = 0): Promise<string> {
  const filePath = fileAt(name);
  const photo = sharp({ create: { width: 60, height: 40, channels: 3, background: 'teal' } }).jpeg();
  const xmp = `<x:xmpmeta xmlns:x="adobe:ns:meta/"><rdf:RDF xmlns:rdf="http://www.w3.org/1999/02/22-rdf-syntax-ns#">
    <rdf:Description xmlns:xmp="http://ns.adobe.com/xap/1.0/" xmp:Rating="${rating}"/></rdf:RDF></x:xmpmeta>`;
  await photo
    .withExif({ IFD0: { Make: 'NIKON CORPORATION', Model: model } })
    .withXmp(xmp)
    .toFile(filePath);
  return filePath;
}

const stored = (filePath: string): FileMetadata | null =>
  parseStoredMetadata(getCachedEntryReadOnly(filePath)?.metadata);

function change(filePath: string, changes: FileMetadata): void {
  const entry = getCachedEntryReadOnly(filePath);
  if (!entry) throw new Error(`${filePath} has no record`);
  setCachedEntry({ ...entry, metadata: JSON.stringify({ ...stored(filePath), ...changes }) });
}

describe('a record', () => {
  it('is used again as long as the file stays the same', async () => {
    const filePath = await takePhoto('a.jpg');
    expect(await loadSingleMetadata(filePath)).toMatchObject({ cameraModel: 'Z 8', resolution: '60x40' });
    change(filePath, { cameraModel: 'known' });
    expect(await loadSingleMetadata(filePath)).toMatchObject({ cameraModel: 'known' });

    // Another photo of the same size, as after a card was formatted.
    await takePhoto('a.jpg', 'Z 6');
    utimesSync(filePath, 1, 1);
    expect(await loadSingleMetadata(filePath)).toMatchObject({ cameraModel: 'Z 6' });
    expect(stored(filePath)).toMatchObject({ cameraModel: 'Z 6' });
  });

  it.each([
    ['65535mm', null],
    ['5.40625-16.21875mm', null],
    ['Sigma or Tamron Lens (3 44)', null],
    ['smc PENTAX-DA 21mm F3.2 AL Limited', 'smc PENTAX-DA 21mm F3.2 AL Limited'],
  ])('of an earlier reader is read again, and of its lens "%s" remains %s', async (earlier, lensModel) => {
    const filePath = await takePhoto('a.jpg');
    await loadSingleMetadata(filePath);
    change(filePath, {
      readerVersion: undefined,
      afPoint: undefined,
      cameraModel: 'wrong',
      lensModel: earlier,
    });
    const renewed = { cameraModel: 'Z 8', afPoint: null, lensModel };
    expect(await loadSingleMetadata(filePath)).toMatchObject(renewed);
    expect(stored(filePath)).toMatchObject(renewed);
  });

  it('that could not be read is tried again', async () => {
    const filePath = fileAt('a.jpg');
    writeFileSync(filePath, 'still being copied');
    expect(await loadSingleMetadata(filePath)).toBeNull();
    expect(stored(filePath)).toMatchObject({ codec: 'JPG', resolution: 'Unknown', extractionFailed: true });
    await takePhoto('a.jpg');
    expect(await loadSingleMetadata(filePath)).toMatchObject({ codec: 'JPEG', resolution: '60x40' });
    expect(stored(filePath)).not.toHaveProperty('extractionFailed');
  });

  it('of a clip that no program understands is tried again once something has changed', async () => {
    const runsPath = fileAt('ffprobe.runs');
    const countsRuns = `require('node:fs').appendFileSync(${JSON.stringify(runsPath)}, '.'); process.exit(1);`;
    const ffprobe = writeProgram(fileAt('ffprobe'), countsRuns);
    setProgramSystem({ ...realProgramSystem, getSetting: () => ffprobe });
    onTestFinished(() => setProgramSystem(realProgramSystem));
    const runs = () => readFileSync(runsPath, 'utf8').length;
    const filePath = fileAt('a.mov');
    writeFileSync(filePath, 'damaged');
    for (let start = 0; start < 3; start++) await loadMetadataBatchFromMain([filePath]);
    expect(runs()).toBe(1);
    chmodSync(filePath, 0o600);
    await loadMetadataBatchFromMain([filePath]);
    expect(runs()).toBe(2);
  });

  it('does not undo a thumbnail that was made while the file was read', async () => {
    const filePath = await takePhoto('a.jpg');
    const loading = loadSingleMetadata(filePath);
    setCachedThumbnail({
      filePath,
      hash: 'a'.repeat(64),
      fileSize: 1,
      mtime: 1,
      thumbPath: '/thumb.jpg',
      preRotated: true,
      orientation: 6,
    });
    expect(await loading).toMatchObject({ preRotated: true });
    expect(getCachedEntryReadOnly(filePath)?.thumbPath).toBe('/thumb.jpg');
    expect(stored(filePath)).toMatchObject({ preRotated: true, cameraModel: 'Z 8' });
  });

  it('is dropped when the file can be read again, and kept while its volume is away', async () => {
    const filePath = await takePhoto('a.jpg');
    await loadSingleMetadata(filePath);
    await clearMetadata([filePath]);
    expect(stored(filePath)).toBeNull();

    await loadSingleMetadata(filePath);
    rmSync(fileAt(''), { recursive: true });
    await clearMetadata([filePath]);
    expect(await loadSingleMetadata(filePath)).toMatchObject({ cameraModel: 'Z 8' });
  });

  it('shows positions and times that the user has assigned, and stores the position only', async () => {
    const filePath = await takePhoto('a.jpg');
    const overriddenCreationTime = '2024-05-03 09:15:02';
    const position = { latitude: 43.3, longitude: 5.2 };
    const match = { gpsTime: null, captureTime: '', deltaMs: 0, method: 'nearest' } as const;
    setGpxAssignments([{ filePath, sourcePath: '/walk.gpx', ...position, ...match }]);
    setTimeOverrides([{ filePath, overriddenCreationTime, source: 'manual' }]);
    expect(await loadSingleMetadata(filePath)).toMatchObject({
      ...position,
      creationTime: overriddenCreationTime,
      creationTimeOverridden: true,
    });
    expect(stored(filePath)).toMatchObject({ ...position, creationTime: null });

    // Its disk is ejected.
    rmSync(fileAt(''), { recursive: true });
    removePositions([filePath]);
    await clearMetadata([filePath]);
    expect(await loadSingleMetadata(filePath)).toMatchObject({ latitude: null, longitude: null });
  });
});

it('takes over the stars of a file, but not in place of those given here', async () => {
  const filePaths = await Promise.all(['a.jpg', 'b.jpg', 'c.jpg'].map((name) => takePhoto(name, 'Z 8', 3)));
  const [first = '', second = '', takenBack = ''] = filePaths;
  setRating(second, 5);
  setRating(takenBack, 0);
  await loadMetadataBatchFromMain(filePaths);
  expect(getAllRatings()).toEqual({ [first]: 3, [second]: 5 });
});

it('stores nothing more of a folder that is removed while its files are read', async () => {
  const filePath = await takePhoto('a.jpg', 'Z 8', 3);
  addPersistedFolder(path.dirname(filePath));
  const loading = loadMetadataBatchFromMain([filePath]);
  removePersistedFolder(path.dirname(filePath));
  await loading;
  expect([getAllRatings(), stored(filePath)]).toEqual([{}, null]);

  addPersistedFolder(path.dirname(filePath));
  await loadMetadataBatchFromMain([filePath]);
  expect(getAllRatings()).toEqual({ [filePath]: 3 });
});

describe('a batch', () => {
  const send =
    vi.fn<
      (channel: string, event?: { filePath: string; metadata: FileMetadata; progress: number }) => void
    >();
  beforeEach(() => {
    send.mockClear();
    addPage({ id: 1, kind: 'main', isDestroyed: () => false, send });
  });
  afterEach(() => removePage(1));
  const sent = () =>
    send.mock.calls.map(([channel, event]) =>
      event ? [path.basename(event.filePath), event.metadata?.resolution ?? null, event.progress] : channel,
    );

  it('reports each file once, and then its end', async () => {
    const photo = await takePhoto('a.jpg');
    const damaged = fileAt('b.jpg');
    writeFileSync(damaged, '');
    const missing = fileAt('c.jpg');
    await loadMetadataBatchFromMain([photo, '', photo, damaged, missing]);
    const events = sent();
    expect(events.pop()).toBe('batch-metadata-complete');
    expect(events.map((event) => event[2])).toEqual([1 / 3, 2 / 3, 1]);
    expect(events.map(([name, resolution]) => [name, resolution]).sort()).toEqual([
      ['a.jpg', '60x40'],
      ['b.jpg', 'Unknown'],
      ['c.jpg', null],
    ]);
  });

  it('leaves out what another one is loading', async () => {
    const photo = await takePhoto('a.jpg');
    await Promise.all([loadMetadataBatchFromMain([photo]), loadMetadataBatchFromMain([photo])]);
    expect(sent()).toEqual(['batch-metadata-complete', ['a.jpg', '60x40', 1], 'batch-metadata-complete']);
  });

  it('ends at once when there is nothing to do', async () => {
    await loadMetadataBatchFromMain([]);
    expect(sent()).toEqual(['batch-metadata-complete']);
  });
});
