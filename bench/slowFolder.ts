// Load this with `--import`, before any module that reads files: some take the functions of `fs` when they are loaded.
import fs from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { setTimeout } from 'node:timers/promises';
import { promisify } from 'node:util';

const BYTES_PER_SECOND = 6_000_000;
const TURN_BYTES = 2 ** 16;

let slowFolder: string | undefined;
/** Has all reads of files in this folder share the time of one slow disk, in which they take turns. */
export const slowDown = (folder: string): void => {
  slowFolder = folder;
};
const isSlow = (file: unknown) => slowFolder !== undefined && String(file).startsWith(slowFolder);

let busyUntil = 0;
async function transfer(bytes: number): Promise<void> {
  for (let left = bytes; left > 0; left -= TURN_BYTES) {
    const now = performance.now();
    // A timer may come late, which no disk would wait for.
    busyUntil = Math.max(busyUntil, now - 20) + (Math.min(left, TURN_BYTES) / BYTES_PER_SECOND) * 1000;
    await setTimeout(Math.max(1, busyUntil - now));
  }
}

const { open, readFile, stat } = fs.promises;
Object.assign(fs.promises, {
  async stat(file: string) {
    if (isSlow(file)) await transfer(1_000);
    return stat(file);
  },
  async readFile(file: string, options: 'utf8' | null = null) {
    const content = await readFile(file, options);
    if (isSlow(file)) await transfer(content.length);
    return content;
  },
  async open(file: string, flags?: string) {
    const handle = await open(file, flags);
    const read = handle.read.bind(handle);
    if (isSlow(file))
      handle.read = async (...args: unknown[]) => {
        const result = await Reflect.apply(read, handle, args);
        await transfer(result.bytesRead);
        return result;
      };
    return handle;
  },
});

const openDescriptor = promisify(fs.open);
const readDescriptor = promisify(fs.read);
const slowDescriptors = new Set<number>();
Object.assign(fs.open, {
  async [promisify.custom](file: string, flags: string) {
    const descriptor = await openDescriptor(file, flags);
    if (isSlow(file)) slowDescriptors.add(descriptor);
    else slowDescriptors.delete(descriptor);
    return descriptor;
  },
});
Object.assign(fs.read, {
  async [promisify.custom](descriptor: number, ...args: [Buffer, number, number, number]) {
    const result = await readDescriptor(descriptor, ...args);
    if (slowDescriptors.has(descriptor)) await transfer(result.bytesRead);
    return result;
  },
});
syncBuiltinESMExports();
