import { AsyncLocalStorage } from 'node:async_hooks';
import { type FileHandle, open } from 'node:fs/promises';
import { askDisk } from '../volumes/index.ts';

const PIECE_BYTES = 2 ** 20;

const isForThumbnail = new AsyncLocalStorage<true>();
/** Makes a thumbnail. Its pictures are read only while the user waits for nothing else from their disk. */
export const forThumbnail = <Result>(make: () => Result): Result => isForThumbnail.run(true, make);

/** Reads from a file that holds a picture, when it is its turn at the disk. */
export const inPictureLine = <Result>(filePath: string, read: () => Promise<Result>): Promise<Result> =>
  askDisk(filePath, read, isForThumbnail.getStore() ? 'thumbnail' : 'content');

/** The whole content of a picture file. It is read in pieces, so that others have their turn on a slow disk. */
export async function readPicture(filePath: string): Promise<Buffer> {
  let opened: Promise<FileHandle> | undefined;
  try {
    const file = await askDisk(filePath, () => (opened = open(filePath)));
    const { size } = await askDisk(filePath, () => file.stat());
    const content = Buffer.allocUnsafeSlow(size);
    let filled = 0;
    while (filled < size) {
      const length = Math.min(PIECE_BYTES, size - filled);
      const read = () => file.read(content, filled, length, filled);
      const { bytesRead } = await inPictureLine(filePath, read);
      if (bytesRead === 0) break;
      filled += bytesRead;
    }
    return content.subarray(0, filled);
  } finally {
    // A silent disk may open the file later, and may never close it.
    void opened?.then((file) => file.close()).catch(() => {});
  }
}
