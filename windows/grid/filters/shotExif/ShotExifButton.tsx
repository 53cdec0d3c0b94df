import { useState } from 'react';
import { useI18n } from '../../../i18n/index.ts';
import { reportFailure, useFileStore } from '../../../state/index.ts';
import { tooltip } from '../../../ui/index.ts';
import { ChosenCount, FilterButton } from '../FilterButton.tsx';
import { AXIS_ORDER } from './axes.ts';

type Dialog = typeof import('./ShotExifModal.tsx').ShotExifModal;

export function ShotExifButton() {
  const { t } = useI18n();
  const [Dialog, setDialog] = useState<Dialog>();
  const count = useFileStore(({ filters }) =>
    AXIS_ORDER.reduce((sum, { axis }) => sum + filters[axis].length, 0),
  );

  const open = () =>
    import('./ShotExifModal.tsx').then((module) => setDialog(() => module.ShotExifModal), reportFailure);
  return (
    <>
      <FilterButton
        isActive={count > 0}
        aria-haspopup="dialog"
        onClick={open}
        {...tooltip(t('filters.shotExifHint'))}
      >
        Shot EXIF
        <ChosenCount count={count} />
      </FilterButton>
      {Dialog && <Dialog onClose={() => setDialog(undefined)} />}
    </>
  );
}
