import { statSync, truncateSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { inTemporaryFolder } from '../programs/index.ts';
import { setVolumeSystem, volumeSystem } from '../volumes/index.ts';
import { duplicate } from './duplicate.ts';

it.for([
  { what: 'links a file that lies on the disk, unread as it is', size: 50_000, names: 2 },
  { what: 'copies a file of which a cloud service has fetched only a part', size: 5_000_000, names: 1 },
])('on Windows $what', async ({ size, names }, { skip }) => {
  const before = volumeSystem();
  setVolumeSystem({ ...before, platform: 'win32' });
  onTestFinished(() => setVolumeSystem(before));
  await inTemporaryFolder('kivo-test-', async (folder) => {
    const clip = path.join(folder, 'clip.mov');
    writeFileSync(clip, Buffer.alloc(50_000, 1), { flush: true });
    truncateSync(clip, size);
    skip(names === 1 && statSync(clip).blocks * 512 >= size, 'This disk leaves no holes in files');
    // A name as long as names get.
    const trashed = path.join(folder, `${'夏'.repeat(83)}.mov`);
    await duplicate(clip, trashed);
    expect(statSync(trashed)).toMatchObject({ size, nlink: names });
  });
});
