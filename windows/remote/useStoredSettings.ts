import { useEffect, useState } from 'react';
import { inBackground } from '../state/index.ts';

const SAVED_MS = 1400;

export type SaveState = 'idle' | 'saving' | 'saved';

/** True for a while after each call of the function. */
export function useMoment(durationMs: number): [boolean, (isOn: boolean) => void] {
  const [since, setSince] = useState<number>();
  useEffect(() => {
    if (since === undefined) return;
    const timer = setTimeout(setSince, durationMs, undefined);
    return () => clearTimeout(timer);
  }, [since, durationMs]);
  return [since !== undefined, (isOn) => setSince(isOn ? performance.now() : undefined)];
}

/** Settings that the main process keeps. They are undefined until they are read, and always shown as it stored them. */
export function useStoredSettings<Settings, Change>(
  read: () => Promise<Settings>,
  store: (change: Change) => Promise<Settings>,
) {
  const [settings, setSettings] = useState<Settings>();
  const [isSaving, setIsSaving] = useState(false);
  const [isSaved, setIsSaved] = useMoment(SAVED_MS);
  useEffect(() => inBackground(read(), setSettings), [read]);

  const save = (change: Change, afterSave?: (stored: Settings) => void) => {
    setIsSaving(true);
    inBackground(
      store(change).finally(() => setIsSaving(false)),
      (stored) => {
        setSettings(stored);
        setIsSaved(true);
        afterSave?.(stored);
      },
    );
  };
  const saveState: SaveState = isSaving ? 'saving' : isSaved ? 'saved' : 'idle';
  return { settings, save, saveState, isLocked: !settings || isSaving };
}
