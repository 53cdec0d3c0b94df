// An asset's master is the file itself, untouched.
import { type FileHandle, open } from 'node:fs/promises';
import path from 'node:path';
import { lrFetch } from './api.ts';
import type { LightroomHost } from './host.ts';

/** The most that the service takes in one request. */
export const CHUNK_SIZE = 190 * 2 ** 20;
const READ_SIZE = 2 ** 18;

const CONTENT_TYPES: Record<string, string> = {
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.png': 'image/png',
  '.tif': 'image/tiff',
  '.tiff': 'image/tiff',
};

const getContentType = (filePath: string) =>
  CONTENT_TYPES[path.extname(filePath).toLowerCase()] ?? 'application/octet-stream';

/** Each chunk is a call with a token of its own, since a long upload outlives the first. */
export async function uploadMasterFile(host: LightroomHost, asset: string, filePath: string): Promise<void> {
  await using file = await open(filePath);
  const { size } = await file.stat();
  const isChunked = size > CHUNK_SIZE;

  for (let start = 0; start === 0 || start < size; start += CHUNK_SIZE) {
    const end = Math.min(start + CHUNK_SIZE, size);
    const headers = {
      'Content-Type': getContentType(filePath),
      'Content-Length': String(end - start),
      ...(isChunked && { 'Content-Range': `bytes ${start}-${end - 1}/${size}` }),
    };
    await lrFetch(
      host,
      `${asset}/master`,
      () => ({ method: 'PUT', headers, body: bytesOf(file, start, end) }),
      isChunked ? 'Chunk upload failed' : 'Upload failed',
    );
  }
}

/** Unlike a read stream, it leaves the file open for the next attempt when a request is broken off. */
async function* bytesOf(file: FileHandle, start: number, end: number): AsyncGenerator<Uint8Array> {
  for (let position = start; position < end; ) {
    const piece = Buffer.allocUnsafe(Math.min(READ_SIZE, end - position));
    const { bytesRead } = await file.read(piece, { position });
    if (bytesRead === 0) throw new Error('The file has become shorter');
    position += bytesRead;
    yield piece.subarray(0, bytesRead);
  }
}
