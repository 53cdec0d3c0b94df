import { useState } from 'react';
import { showConfirm } from '../../dialogs/index.ts';
import { useI18n } from '../../i18n/index.ts';
import { formatCreationTimeForDateTimeInput, useFileStore } from '../../state/index.ts';
import { removeCorrections, storeCorrections } from './changeCorrections.ts';
import { clockError, correctedTime, readTypedTime } from './corrections.ts';
import { refreshMetadata } from './refreshMetadata.ts';
import { useTargets } from './useTargets.ts';

export type Phase = 'idle' | 'applying' | 'applied' | 'reverting' | 'reverted';

const APPLY = {
  during: 'applying',
  after: 'applied',
  failure: 'time.saveFailed',
  log: '[time-edit] failed to save overrides:',
} as const;
const REVERT = {
  during: 'reverting',
  after: 'reverted',
  failure: 'time.clearFailed',
  log: '[time-edit] failed to clear overrides:',
} as const;

/** Corrects the capture times of the selected files, and takes corrections back. */
export function useTimeEdit() {
  const { t } = useI18n();
  const { reloadCorrections, ...selected } = useTargets();
  const { targets, anchor, timeOf } = selected;
  const [phase, setPhase] = useState<Phase>('idle');
  const [error, setError] = useState<string>();

  const anchorTime = anchor && timeOf(anchor);
  const [typed, setTyped] = useState({
    from: anchorTime,
    text: formatCreationTimeForDateTimeInput(anchorTime),
  });
  // The input is reset whenever the anchor's time changes.
  if (typed.from !== anchorTime)
    setTyped({ from: anchorTime, text: formatCreationTimeForDateTimeInput(anchorTime) });

  const typedTime = readTypedTime(typed.text);
  const shift = typedTime && targets.length > 1 ? clockError(anchorTime, typedTime) : null;
  /** Used for the preview too, so that it matches what is applied. */
  const correctionOf = typedTime
    ? (filePath: string) => ({ filePath, ...correctedTime(timeOf(filePath), shift, typedTime) })
    : undefined;

  const change = async (kind: typeof APPLY | typeof REVERT, request: () => Promise<void>) => {
    setError(undefined);
    setPhase(kind.during);
    try {
      await request();
      await refreshMetadata(targets);
      await reloadCorrections();
      setPhase(kind.after);
    } catch (cause) {
      console.error(kind.log, cause);
      setError(t(kind.failure));
      setPhase('idle');
    }
  };
  const apply = () => {
    if (selected.isLoading) return;
    if (!correctionOf) return setError(t('time.invalidInput'));
    return change(APPLY, () => storeCorrections(targets, correctionOf));
  };
  const revert = async () => {
    if (targets.length > 1 && !(await isRevertWanted(targets))) return;
    await change(REVERT, () => removeCorrections([...selected.corrections.keys()]));
  };

  return {
    ...selected,
    anchorTime,
    typed: typed.text,
    setTyped: (text: string) => setTyped({ from: anchorTime, text }),
    newTimeOf: (filePath: string) => correctionOf?.(filePath).overriddenCreationTime,
    phase,
    error,
    apply,
    revert,
    continueEditing: () => setPhase('idle'),
  };
}

/** Asks whether to take the corrections back. False also when a file has moved or left the library by the answer. */
async function isRevertWanted(targets: readonly string[]): Promise<boolean> {
  const isWanted = await showConfirm({
    text: (t) => t('time.clearConfirm', { count: targets.length }),
    action: 'time.revert',
    isIrreversible: true,
  });
  const { filePathIndex } = useFileStore.getState();
  return isWanted && targets.every((filePath) => filePathIndex.has(filePath));
}

export type TimeEditing = ReturnType<typeof useTimeEdit>;
