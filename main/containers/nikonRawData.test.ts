import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { makeTemporaryFolder } from '../../common/testing/temporaryFolder.ts';
import { data, type Entry, long, short, tiffWriter } from '../../tests/support/madeUpFiles.ts';
import { hasCompleteNikonRawData } from './nikonRawData.ts';

const folder = makeTemporaryFolder();

/** Sensor data in two strips below the main directory, which names a preview. */
function nef(preview: Entry[] = [long(513, 8), long(514, 100)], sensor?: Entry[]): Buffer {
  const file = tiffWriter('MM');
  const start = file.add(Buffer.alloc(500_000));
  const strips = [long(273, start, start + 250_000), long(279, 250_000, 250_000)];
  const below = file.directory(sensor ?? strips);
  return file.file(file.directory([...preview, long(330, below)]));
}

/** Cameras put the sensor data last, so that a copy which broke off lacks its end. */
function nefWithSensorDataLast(): Buffer {
  const file = tiffWriter('II');
  const first = file.directory([long(273, 8 + 2 + 2 * 12 + 4), long(279, 300_000)]);
  file.add(Buffer.alloc(300_000));
  return file.file(first);
}

it.each([
  ['a whole file', 'a.NEF', nef(), true],
  ['a whole file with its sensor data last', 'a.nrw', nefWithSensorDataLast(), true],
  ['one that lacks its last byte', 'a.nef', nefWithSensorDataLast().subarray(0, -1), false],
  ['one that lacks its directories', 'a.nef', nef().subarray(0, 400_000), false],
  ['an empty pair beside the sensor data', 'a.nef', nef([long(513, 0), long(514, 0)]), true],
  ['a preview without a length', 'a.nef', nef([long(513, 8), long(514, 0)]), false],
  ['more offsets than lengths', 'a.nef', nef([], [long(273, 8, 9), long(279, 5)]), false],
  ['offsets of another type', 'a.nef', nef([], [data(273, Buffer.from([8])), short(279, 5)]), false],
  ['no payload at all', 'a.nef', nef([], [short(259, 1)]), false],
  ['an empty file', 'a.nef', Buffer.alloc(0), false],
  ['a file of another kind', 'a.arw', Buffer.alloc(0), true],
])('judges %s', async (_, name, file, isComplete) => {
  writeFileSync(join(folder, name), file);
  expect(await hasCompleteNikonRawData(join(folder, name))).toBe(isComplete);
});

it('takes a file that cannot be read for incomplete', async () => {
  expect(await hasCompleteNikonRawData(join(folder, 'gone.nef'))).toBe(false);
});
