import { expect, it } from 'vitest';
import type { FileMetadata } from '../../common/metadata/fileMetadata.ts';
import { loadFullRecords } from './loadFullRecords.ts';
import { PathMap } from './pathMap.ts';
import { useFileStore } from './store/fileStore.ts';
import { exampleWindow } from './testing/exampleWindow.ts';

it('asks only for what is partly known, and keeps what the library lacks', async () => {
  const [listed, full, lost] = ['/v/listed.nef', '/v/full.nef', '/v/lost.nef'];
  const partial = { _partialFromIndex: true };
  const whole = { afPoint: null };
  useFileStore.setState({
    fileMetadataMap: PathMap.of<FileMetadata>([
      [listed, partial],
      [full, whole],
      [lost, partial],
    ]),
  });
  const { requests } = exampleWindow({ getMetadataBatch: () => ({ [listed]: whole }) });

  await loadFullRecords([listed, full, lost, '/v/unread.nef'].map((filePath) => ({ filePath })));
  await loadFullRecords([{ filePath: listed }]);
  expect(requests).toEqual([['getMetadataBatch', [listed, lost]]]);
  await loadFullRecords(
    [full, '/trash/1.nef'].map((filePath) => ({ filePath })),
    { includesUnknown: true },
  );
  expect(requests.at(-1)).toEqual(['getMetadataBatch', ['/trash/1.nef']]);
  expect([...useFileStore.getState().fileMetadataMap]).toEqual([
    [listed, whole],
    [full, whole],
    [lost, partial],
  ]);
});
