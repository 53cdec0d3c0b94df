import { useState } from 'react';
import { inBackground, saveUiState, useAnswer, useFileStore, type ViewState } from '../state/index.ts';

/** A value of the interface state. A change shows at once, is saved, and reaches the other windows. */
export function useUiSetting<Key extends keyof ViewState>(key: Key) {
  const value = useFileStore((store): ViewState[Key] => store[key]);
  const change = (changed: ViewState[Key]) => {
    useFileStore.setState({ [key]: changed });
    saveUiState();
  };
  return [value, change] as const;
}

/** A value that the main process holds. A change shows at once; a save that fails is reported. */
export function useStoredSetting<Value>(
  load: () => Promise<Value>,
  save: (value: Value) => Promise<unknown>,
  initial: Value,
) {
  const [value, setValue] = useAnswer(load, initial);
  const change = (changed: Value) => {
    setValue(changed);
    inBackground(save(changed));
  };
  return [value, change] as const;
}

/** Whether work is under way, and a function that awaits work and counts it as such. */
export function useBusy() {
  const [isBusy, setIsBusy] = useState(false);
  const whileBusy = <Result>(work: Promise<Result>) => {
    setIsBusy(true);
    return work.finally(() => setIsBusy(false));
  };
  return [isBusy, whileBusy] as const;
}
