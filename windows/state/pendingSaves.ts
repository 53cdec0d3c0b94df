import type { VexaApi } from '../../bridge/contract/index.ts';

/** Writes pending changes now, those of a debounced save for instance. */
type Save = () => Promise<void>;

const saves = new Set<Save>();

/** Registers a save to run before the page closes. Returns a function that unregisters it. */
export function saveBeforeClose(save: Save): () => void {
  saves.add(save);
  return () => void saves.delete(save);
}

type CloseBridge = Pick<VexaApi, 'onPreviewBeforeClose' | 'previewBeforeCloseDone'>;

/** Answers the shell, which asks before it closes a window and waits for a short while. */
export function answerBeforeClose({ onPreviewBeforeClose, previewBeforeCloseDone }: CloseBridge) {
  return onPreviewBeforeClose(async () => {
    // One that fails may register itself or another for a second try.
    while (saves.size > 0) {
      const registered = [...saves];
      saves.clear();
      const results = await Promise.allSettled(registered.map(async (save) => save()));
      for (const result of results) {
        if (result.status === 'rejected') console.error('[closing] Could not save:', result.reason);
      }
    }
    previewBeforeCloseDone();
  });
}
