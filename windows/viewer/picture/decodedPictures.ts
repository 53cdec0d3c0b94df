// The viewer keeps its pictures decoded. An image element would decode a large one again whenever the browser has
// dropped it, or wants it in another size.
import { displaySizeForOrientation, type PixelSize } from '../../../common/metadata/pixelSize.ts';
import { type LoadedPreview, pendingOrientationOf } from '../../still/index.ts';
import type { DecodeAnswer, DecodeRequest, Levels } from './decodeWorker.ts';

export interface DecodedPicture {
  size: PixelSize;
  /** The picture, then its half, its quarter and so on, so that no zoom has to scale much. */
  levels: readonly ImageBitmap[];
}

type DecodeResult = DecodedPicture | Extract<DecodeAnswer, { failure: string }>;

interface Held {
  source: DecodeRequest['source'];
  result: Promise<DecodeResult>;
  release: () => void;
}

/** Giving that much memory back stalls the whole process, so it waits until the next picture is on the screen. */
const FREE_DELAY_MS = 100;

const held = new Map<string, Held>();

export const isPictureHeld = (key: string) => held.has(key);

/**
 * Decodes a picture and holds it under the key until `keepOnlyPictures` leaves that out. Rejects when this comes first.
 */
export function decodePicture(key: string, request: DecodeRequest): Promise<DecodeResult> {
  const known = held.get(key);
  if (known?.source === request.source) return known.result;
  known?.release();

  const decoding = startDecoding(request, () => held.delete(key));
  held.set(key, decoding);
  return decoding.result;
}

/** A file's own preview, held under its path. */
export function decodePreview(sourcePath: string, preview: LoadedPreview): Promise<DecodeResult> {
  const shown = { w: preview.displayWidth, h: preview.displayHeight };
  return decodePicture(sourcePath, {
    source: preview.src,
    size: displaySizeForOrientation(shown, pendingOrientationOf(preview)),
  });
}

/**
 * Frees all other pictures, and stops decoding them. 45 megapixels take 240 MB, too much to wait for the garbage
 * collector.
 */
export function keepOnlyPictures(keys: readonly string[]): void {
  for (const [key, { release }] of held) {
    if (keys.includes(key)) continue;
    release();
    held.delete(key);
  }
}

let idleWorker: Worker | undefined;

/** Takes a worker that was started ahead, and starts the next one, so that no picture waits for the start. */
function takeWorker(): Worker {
  const start = () => new Worker(new URL('./decodeWorker.ts', import.meta.url), { type: 'module' });
  const worker = idleWorker ?? start();
  idleWorker = start();
  return worker;
}

function startDecoding(request: DecodeRequest, onFailure: () => void): Held {
  const { promise: result, resolve, reject } = Promise.withResolvers<DecodeResult>();
  const worker = takeWorker();
  let levels: ImageBitmap[] = [];

  const finish = (answer: DecodeAnswer) => {
    if ('failure' in answer) {
      worker.terminate();
      onFailure();
      return resolve(answer);
    }
    levels = answer.levels;
    resolve({ levels, size: { w: levels[0]?.width ?? 0, h: levels[0]?.height ?? 0 } });
  };
  worker.onmessage = ({ data }: MessageEvent<DecodeAnswer>) => finish(data);
  worker.onerror = ({ message }) => finish({ failure: 'damaged', error: message });
  worker.postMessage(request);

  const release = () => {
    if (levels.length > 0)
      setTimeout(() => worker.postMessage({ levels } satisfies Levels, levels), FREE_DELAY_MS);
    else worker.terminate();
    reject(new DOMException('The picture is no longer wanted', 'AbortError'));
  };
  return { source: request.source, result, release };
}
