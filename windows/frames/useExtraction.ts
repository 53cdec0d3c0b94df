import { once } from 'es-toolkit';
import { useEffect, useState } from 'react';
import { messageOf } from '../../common/base/errors.ts';
import { showAlert } from '../dialogs/index.ts';
import { finishBeforeClose } from '../state/index.ts';

type ExtractionResult = { success: true; totalFrames: number } | { success: false; error: string };

/** A panel's run. It goes on when the panel is closed. */
export interface Extraction {
  isRunning: boolean;
  progress: string | null;
  result: ExtractionResult | null;
  setResult: (result: ExtractionResult | null) => void;
  /**
   * Runs work that answers how many stills it has saved, or throws. The texts that it reports are shown instead of
   * those of the main process.
   */
  start: (work: (report: (text: string) => void) => Promise<number>) => Promise<void>;
}

export function useExtraction(): Extraction {
  const [isRunning, setIsRunning] = useState(false);
  const [result, setResult] = useState<ExtractionResult | null>(null);
  const [ownProgress, setOwnProgress] = useState<string | null>(null);
  const [pushedProgress, setPushedProgress] = useState<string | null>(null);
  useEffect(() => window.vexaAPI.onFrameExtractProgress(setPushedProgress), []);

  const start: Extraction['start'] = async (work) => {
    setIsRunning(true);
    setResult(null);
    setPushedProgress(null);
    const working = work(setOwnProgress);
    const stopAsking = finishBeforeClose({
      question: () => (t) => t('extract.closing'),
      finish: once(() => working.catch((error) => showAlert({ text: () => messageOf(error) }))),
    });
    try {
      setResult({ success: true, totalFrames: await working });
    } catch (error) {
      console.warn('[frame-extract] failed:', error);
      setResult({ success: false, error: messageOf(error) });
    } finally {
      stopAsking();
      setOwnProgress(null);
      setIsRunning(false);
    }
  };
  return { isRunning, progress: ownProgress ?? pushedProgress, result, setResult, start };
}
