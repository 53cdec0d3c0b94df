import type { VexaApi } from '../../bridge/contract/index.ts';

/** Writes what its owner still holds back, a delayed save for instance. */
type Save = () => Promise<void>;

const saves = new Set<Save>();

/** Has something saved before the page closes. Returns what takes it off the list again. */
export function saveBeforeClose(save: Save): () => void {
  saves.add(save);
  return () => void saves.delete(save);
}

type ClosingQuestion = Pick<VexaApi, 'onPreviewBeforeClose' | 'previewBeforeCloseDone'>;

/** Answers the shell, which asks before it closes a window and waits for a short while. */
export function answerBeforeClose({ onPreviewBeforeClose, previewBeforeCloseDone }: ClosingQuestion) {
  return onPreviewBeforeClose(async () => {
    const results = await Promise.allSettled([...saves].map(async (save) => save()));
    for (const result of results) {
      if (result.status === 'rejected') console.error('[closing] Could not save:', result.reason);
    }
    previewBeforeCloseDone();
  });
}
