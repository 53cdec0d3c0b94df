import { lstat, open, realpath, stat } from 'node:fs/promises';
import path from 'node:path';
import { extensionOf, mediaKindOf } from '../../common/library/mediaKinds.ts';
import { getFileEntries, isLibraryPath } from '../store/index.ts';
import { askDisk } from '../volumes/index.ts';
import { mediaTypeOf } from './mediaTypes.ts';
import { possibleRawClipsOf } from './proxyVideo.ts';

/** A file that pages may read, in the version that was found. */
export interface MediaFile {
  readonly filePath: string;
  readonly type: string;
  readonly size: number;
  readonly changedAt: Date;
  /** Changes as soon as the file's content does. */
  readonly version: string;
}

/** The absolute path that stands percent-encoded behind "kivoma-video://media/". */
export function filePathIn(address: string, platform: NodeJS.Platform): string {
  const named = decodeURIComponent(new URL(address).pathname.slice(1));
  return platform === 'win32' ? named : path.posix.join('/', named);
}

/** Null for what pages may not read; fails when there is no such file. */
export async function findMediaFile(named: string): Promise<MediaFile | null> {
  if (!mediaTypeOf(named) || !isLibraryPath(named) || isUnlistedClip(named)) return null;
  // A link counts as what it leads to, whatever its own name says.
  const filePath = await askDisk(named, async () =>
    (await lstat(named)).isSymbolicLink() ? realpath(named) : named,
  );
  const type = mediaTypeOf(filePath);
  const found = await askDisk(named, () => stat(filePath));
  if (!type || !found.isFile()) return null;
  return { filePath, type, size: found.size, changedAt: found.mtime, version: versionOf(found) };
}

/** The proxy of a listed RAW clip counts as listed. */
function isUnlistedClip(filePath: string): boolean {
  if (mediaKindOf(extensionOf(filePath))?.mediaType !== 'movie') return false;
  const asListed = path.normalize(filePath);
  return getFileEntries([asListed, ...possibleRawClipsOf(asListed)]).length === 0;
}

const versionOf = ({ size, mtimeMs }: { size: number; mtimeMs: number }) => `"${size}-${mtimeMs}"`;

const PIECE_BYTES = 2 ** 20;

/**
 * The bytes from `start` up to `end`. The file is open only while a piece of it is read: the page of a paused
 * clip stops reading without a word, and must not keep the file from being moved or its card from being ejected.
 */
export function contentOf(media: MediaFile, start: number, end: number): ReadableStream<Uint8Array> {
  let position = start;
  const pull = async (content: ReadableStreamDefaultController<Uint8Array>) => {
    const length = Math.min(PIECE_BYTES, end - position);
    const piece = await askDisk(media.filePath, () => readPiece(media, position, length));
    position += piece.length;
    content.enqueue(piece);
    if (position === end) content.close();
  };
  return new ReadableStream({ pull }, { highWaterMark: 0 });
}

async function readPiece(
  { filePath, version }: MediaFile,
  position: number,
  length: number,
): Promise<Uint8Array> {
  await using file = await open(filePath);
  if (versionOf(await file.stat()) !== version)
    throw new Error(`${filePath} was changed while a page read it`);
  const { buffer, bytesRead } = await file.read(Buffer.allocUnsafe(length), 0, length, position);
  return buffer.subarray(0, bytesRead);
}
