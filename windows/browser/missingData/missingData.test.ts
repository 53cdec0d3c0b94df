import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { PathMap, useFileStore } from '../../state/index.ts';
import { exampleFile, exampleWindow } from '../../state/testing/exampleWindow.ts';
import { backfillActiveFolder, backfillAfterScan, collectNikonBurstBackfillTargets } from './index.ts';

const still = exampleFile('/card/a.nef');
const clip = exampleFile('/card/b.mov', { codecType: 'MOV', mediaType: 'movie' });
const elsewhere = exampleFile('/card2/c.nef');
const offline = exampleFile('/card/d.nef', { isOffline: true });
const read = (filePath: string, more: FileMetadata = {}): FileMetadata => ({
  fileName: 'x',
  filePath,
  fileSize: 1,
  codec: 'NEF',
  resolution: '1x1',
  ...more,
});

const initial = useFileStore.getState();
beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  useFileStore.setState({ ...initial, files: [still, clip, elsewhere, offline] });
});
afterEach(() => vi.unstubAllGlobals());

it('asks for metadata after a scan, and for previews once that is read', () => {
  const { push, requests } = exampleWindow();
  const end = backfillAfterScan();
  push('onScanComplete', { folderPaths: ['/card'], mode: 'full' });
  expect(requests.splice(0)).toEqual([['batchLoadMetadata', [still.filePath, clip.filePath]]]);

  useFileStore.getState().batchSetFileMetadata([
    { filePath: still.filePath, metadata: read(still.filePath) },
    { filePath: clip.filePath, metadata: read(clip.filePath, { durationSeconds: 12 }) },
  ]);
  push('onBatchMetadataComplete');
  push('onBatchMetadataComplete');
  expect(requests.splice(0)).toEqual([
    ['batchGenerateThumbnails', [still.filePath, clip.filePath], true],
    ['batchGenerateScrub', [{ filePath: clip.filePath, ownerFilePath: clip.filePath, durationSeconds: 12 }]],
  ]);

  useFileStore.getState().setThumbnails([
    { filePath: still.filePath, thumbPath: '/thumb.jpg', preRotated: true },
    { filePath: clip.filePath, thumbPath: null, preRotated: true },
  ]);
  useFileStore.getState().setScrubStatus(clip.filePath, 'ready', clip.filePath);
  push('onScanComplete', { folderPaths: ['/card'], mode: 'delta' });
  expect(requests).toEqual([['batchGenerateThumbnails', [clip.filePath], true]]);
  end();
});

it('waits for the durations of a folder that was chosen while it was scanned', () => {
  const { push, requests } = exampleWindow();
  const { setActiveFolder, setScanning, batchSetFileMetadata } = useFileStore.getState();
  const ends = [backfillActiveFolder(), backfillAfterScan()];
  setScanning(true);
  setActiveFolder('/card');
  setScanning(false);
  push('onScanComplete', { folderPaths: ['/card'], mode: 'full' });
  // The second batch leaves its files to the first, which is reading them already, and so it ends at once.
  push('onBatchMetadataComplete');
  batchSetFileMetadata(
    [still, clip].map(({ filePath }) => ({ filePath, metadata: read(filePath, { durationSeconds: 12 }) })),
  );
  push('onBatchMetadataComplete');
  expect(requests.at(-1)).toMatchObject(['batchGenerateScrub', [{ filePath: clip.filePath }]]);
  for (const end of ends) end();
});

it('has damaged files wait for the others', () => {
  const { push, requests } = exampleWindow();
  const end = backfillAfterScan();
  push('onScanComplete', { folderPaths: ['/card'], mode: 'full' });
  useFileStore.getState().batchSetFileMetadata([
    { filePath: still.filePath, metadata: read(still.filePath, { extractionFailed: true }) },
    { filePath: clip.filePath, metadata: read(clip.filePath) },
  ]);
  push('onBatchMetadataComplete');
  expect(requests.at(-1)).toEqual(['batchGenerateThumbnails', [clip.filePath, still.filePath], true]);
  end();
});

it.each<[string, FileMetadata | undefined, boolean]>([
  ['was never read', undefined, true],
  ['was read', { resolution: '1x1' }, false],
  ['was read in an earlier run', { resolution: '1x1', _partialFromIndex: true }, false],
  ['could not be read', { resolution: 'Unknown', extractionFailed: true }, true],
  ['could not be read in an earlier run', { resolution: 'Unknown', _partialFromIndex: true }, true],
  ['has no size', { resolution: 'Unknown' }, false],
])('asks after a scan for a file that %s: %j, %s', (_what, metadata, isAskedFor) => {
  const { push, requests } = exampleWindow();
  const known = metadata && read(still.filePath, metadata);
  useFileStore.setState({
    files: [still],
    fileMetadataMap: PathMap.of(known ? [[still.filePath, known]] : []),
  });
  const end = backfillAfterScan();
  push('onScanComplete', { folderPaths: ['/card'], mode: 'delta' });
  expect(requests.some(([name]) => name === 'batchLoadMetadata')).toBe(isAskedFor);
  end();
});

it('completes a folder once, when it is chosen', () => {
  const { requests } = exampleWindow();
  const { setActiveFolder, setScanning, clearMetadataStatuses } = useFileStore.getState();
  const end = backfillActiveFolder();
  setScanning(true);
  setActiveFolder('/card2');
  expect(requests).toEqual([]);
  setScanning(false);
  clearMetadataStatuses();
  setActiveFolder(null);
  setActiveFolder('/card2');
  expect(requests).toEqual([['batchLoadMetadata', [elsewhere.filePath]]]);
  end();
});

it.each<[FileMetadata, boolean]>([
  [{ cameraMake: 'NIKON CORPORATION', cameraModel: 'NIKON Z 8' }, true],
  [{ cameraMake: 'Nikon', cameraModel: 'Nikon Z6_3' }, true],
  [{ cameraMake: 'NIKON CORPORATION', cameraModel: 'NIKON Z 8', burstGroupId: null }, false],
  [{ cameraMake: 'NIKON CORPORATION', cameraModel: 'NIKON D850' }, false],
])('%j may lack its burst: %s', (metadata, mayLackIt) => {
  useFileStore.setState({ fileMetadataMap: PathMap.of([[still.filePath, metadata]]) });
  expect(collectNikonBurstBackfillTargets(useFileStore.getState(), ['/card'])).toEqual(
    mayLackIt ? [still.filePath] : [],
  );
});
