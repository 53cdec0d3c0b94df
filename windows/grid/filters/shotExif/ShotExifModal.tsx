import { useCallback, useEffect, useEffectEvent, useState } from 'react';
import { useI18n } from '../../../i18n/index.ts';
import {
  type FileStore,
  getShotExifCandidates,
  useFileStore,
  useThrottledSelector,
} from '../../../state/index.ts';
import { Button, Dialog, tooltip } from '../../../ui/index.ts';
import { AXIS_ORDER, type Axis } from './axes.ts';
import { type Choice, choiceOf, chooseColumn, clearColumn, EMPTY_CHOICE, pressValue } from './choice.ts';
import styles from './ShotExifModal.module.css';
import { ValueColumn } from './ValueColumn.tsx';

/** Filters by shooting settings. The choice is a draft until it is applied. */
export function ShotExifModal({ onClose }: { onClose: () => void }) {
  const { t } = useI18n();
  const [choice, setChoice] = useState(() => choiceOf(useFileStore.getState().filters));
  const [axisUnderPointer, setAxisUnderPointer] = useState<Axis>();
  const { draft } = choice;
  const candidates = useCandidates(draft);
  const chosenCount = Object.values(draft).flat().length;

  const valuesOf = (axis: Axis) => candidates[axis] ?? [];
  const textsOf = (axis: Axis) => valuesOf(axis).map(({ value }) => value);
  const isShown = ({ axis }: { axis: Axis }) =>
    axis !== 'focusDistance' || draft[axis].length > 0 || valuesOf(axis).length > 0;
  const apply = () => {
    useFileStore.setState(({ filters }) => ({ filters: { ...filters, ...draft } }));
    onClose();
  };
  useDialogKeys({
    a: () => axisUnderPointer && setChoice(chooseColumn(choice, axisUnderPointer, textsOf(axisUnderPointer))),
    enter: apply,
  });

  return (
    <Dialog
      title={t('shotExif.title')}
      badge={
        <>
          {chosenCount > 0 && (
            <output className={styles.chosen}>{t('shotExif.selected', { count: chosenCount })}</output>
          )}
          <Button onClick={() => setChoice(EMPTY_CHOICE)} {...tooltip(t('shotExif.clearAll'))}>
            {t('ai.clearAll')}
          </Button>
        </>
      }
      closeLabel={t('common.close')}
      onClose={onClose}
      closesOutside
      actions={
        <>
          <p className={styles.help}>{t('shotExif.selectionHelp')}</p>
          <Button onClick={onClose}>{t('common.cancel')}</Button>
          <Button kind="primary" onClick={apply}>
            {t('common.apply')}
          </Button>
        </>
      }
    >
      <div className={styles.columns}>
        {AXIS_ORDER.filter(isShown).map(({ axis, label }) => (
          <ValueColumn
            key={axis}
            axis={axis}
            label={t(label)}
            values={valuesOf(axis)}
            chosen={draft[axis]}
            onPress={(value, keys) => setChoice(pressValue(choice, axis, textsOf(axis), value, keys))}
            onClear={() => setChoice(clearColumn(choice, axis))}
            onPointerOver={(isOver) => setAxisUnderPointer(isOver ? axis : undefined)}
          />
        ))}
      </div>
    </Dialog>
  );
}

/** The values with their counts. They follow a moment after the user's choice, which is shown at once. */
function useCandidates(draft: Choice['draft']) {
  return useThrottledSelector(
    useCallback((store: FileStore) => getShotExifCandidates(store, draft), [draft]),
  );
}

/** Keys pressed with Command or Control anywhere in the window. They do nothing else while the dialog is open. */
function useDialogKeys(actions: Readonly<Record<string, () => void>>): void {
  const press = useEffectEvent((event: KeyboardEvent) => {
    const act = (event.metaKey || event.ctrlKey) && actions[event.key.toLowerCase()];
    if (!act) return;
    event.preventDefault();
    event.stopPropagation();
    act();
  });
  useEffect(() => {
    const listen = (event: KeyboardEvent) => press(event);
    window.addEventListener('keydown', listen, { capture: true });
    return () => window.removeEventListener('keydown', listen, { capture: true });
  }, []);
}
