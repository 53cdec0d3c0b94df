import { useEffect, useState } from 'react';
import { messageOf } from '../../common/base/errors.ts';

type ExtractionResult = { success: true; totalFrames: number } | { success: false; error: string };

/** A panel's run. It goes on when the panel is closed. */
export interface Extraction {
  isRunning: boolean;
  progress: string | null;
  result: ExtractionResult | null;
  setResult: (result: ExtractionResult | null) => void;
  /** The work answers how many stills it has saved, or throws. What it reports wins over the main process's texts. */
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
    try {
      setResult({ success: true, totalFrames: await work(setOwnProgress) });
    } catch (error) {
      console.warn('[frame-extract] failed:', error);
      setResult({ success: false, error: messageOf(error) });
    } finally {
      setOwnProgress(null);
      setIsRunning(false);
    }
  };
  return { isRunning, progress: ownProgress ?? pushedProgress, result, setResult, start };
}
