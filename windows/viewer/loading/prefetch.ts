import { delay } from 'es-toolkit';
import { loadNormalizedPreview } from '../../still/index.ts';
import { decodePreview } from '../picture/decodedPictures.ts';
import type { StillRequest } from './loadStill.ts';
import { refreshMetadata } from './refreshMetadata.ts';

const PREFETCH_DELAY_MS = 300;

/** Gets stills ready that the user is likely to ask for next, one after the other, once they have stopped moving. */
export async function prefetch(stills: readonly StillRequest[], signal: AbortSignal): Promise<void> {
  try {
    await delay(PREFETCH_DELAY_MS, { signal });
    for (const { sourcePath, purpose } of stills) {
      void refreshMetadata(sourcePath, signal);
      const preview = await loadNormalizedPreview(sourcePath);
      signal.throwIfAborted();
      if (preview.src && purpose === 'original') await decodePreview(sourcePath, preview);
      signal.throwIfAborted();
    }
  } catch (error) {
    if (!signal.aborted) console.warn('[viewer] A neighbour could not be fetched ahead:', error);
  }
}
