import { readFileSync } from 'node:fs';
import path from 'node:path';
import { expect, it, onTestFinished, vi } from 'vitest';
import { writeProgram } from '../../common/testing/programs.ts';
import { makeTemporaryFolder } from '../../common/testing/temporaryFolder.ts';
import { FrameDecoder } from './frameDecoder.ts';

it('lets go of a paused clip, and goes on where it was', async () => {
  const folder = makeTemporaryFolder();
  const started = path.join(folder, 'started');
  const ffmpeg = writeProgram(
    path.join(folder, 'ffmpeg'),
    `require('node:fs').writeFileSync(${JSON.stringify(started)}, JSON.stringify([process.pid, ...process.argv]));
    process.stdout.write(Buffer.alloc(24, process.argv.includes('0.000000') ? 1 : 2));
    setInterval(() => {}, 1000);`,
  );
  const decoder = new FrameDecoder(ffmpeg, 'clip.mov');
  onTestFinished(() => decoder.dispose());
  const picture = { fps: 25, frameCount: 100, startSeconds: 0, width: 2, height: 2 };
  const first = new Uint8Array(6).fill(1);
  expect(await decoder.frameAt(0, picture)).toEqual(first);
  expect(await decoder.frameAt(1, picture)).toEqual(first);
  const [pid] = JSON.parse(readFileSync(started, 'utf8'));
  await vi.waitFor(() => expect(() => process.kill(pid, 0)).toThrow(), { timeout: 10_000 });
  expect(await decoder.frameAt(2, picture)).toEqual(new Uint8Array(6).fill(2));
});
