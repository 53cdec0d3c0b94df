/*
 * Finds out which looks can be offered for the open file and shows them as cards in a dialog. The
 * hook asks the main API for the file's list and filters the known looks by it and by whether the
 * source is HLG. The picker holds no state: it marks the chosen card and passes a clicked key to
 * its parent, which has to close the dialog.
 */
import { useEffect, useState } from 'react';
import { type PictureControl, pickablePictureControls } from '../../../../common/edit/looks.ts';
import { getPictureControlSampleSrc } from '../../../edit/index.ts';
import { useI18n } from '../../../i18n/index.ts';
import { Dialog } from '../../../ui/index.ts';
import { useEditor } from '../../session/editorStore.ts';
import { isNikonHlgSource, sourcePathOf } from '../../session/selectors.ts';
import panel from '../panel.module.css';
import styles from './PictureControlPicker.module.css';

/** The looks that the SDK has for the open file; all looks until the SDK has answered, or when it can't. */
export function useOfferedLooks(): PictureControl[] {
  const path = useEditor(sourcePathOf);
  const isHlg = useEditor(isNikonHlgSource);
  // The path is stored with the keys so that an answer can be matched to the file it belongs to.
  const [answer, setAnswer] = useState<{ path: string; keys: string[] }>();
  useEffect(() => {
    // Turned off by the cleanup when the path changes or the component unmounts, so a late answer
    // for an earlier file can't replace a newer one.
    let isWanted = true;
    window.vexaAPI.exportNikonPcList(path).then(
      (keys) => isWanted && setAnswer({ path, keys }),
      (error) => console.warn('[EditMode] Could not list the Picture Controls:', error),
    );
    return () => {
      isWanted = false;
    };
  }, [path]);
  // Right after a switch of files the old answer is still in state; the path comparison keeps its
  // keys from being used for the new file.
  return pickablePictureControls(isHlg, answer?.path === path ? answer.keys : []);
}

interface PictureControlPickerProps {
  looks: readonly PictureControl[];
  /** Names the look that the camera has recorded. */
  shotLabel: string;
  chosenKey: string;
  onChoose: (key: string) => void;
  onClose: () => void;
}

export function PictureControlPicker({
  looks,
  shotLabel,
  chosenKey,
  onChoose,
  onClose,
}: PictureControlPickerProps) {
  const { t } = useI18n();
  // The recorded look uses the key asshot and shares this code with the others, so its card is
  // marked and chosen in the same way.
  const cardProps = (key: string) => ({ 'aria-pressed': key === chosenKey, onClick: () => onChoose(key) });
  const mark = (key: string) =>
    key === chosenKey && <span className={styles.mark}>{t('edit.selected')}</span>;
  return (
    <Dialog title="Picture Control" closeLabel={t('edit.close')} closesOutside onClose={onClose}>
      <p className={panel.help}>{t('edit.pictureControl.sampleNote')}</p>
      <div className={styles.looks}>
        <button type="button" className={styles.shot} {...cardProps('asshot')}>
          <b>{shotLabel}</b>
          <small>{t('edit.pictureControl.useRecorded')}</small>
          {mark('asshot')}
        </button>
        {looks.map(({ key, label, group = 'Standard' }) => (
          <button key={key} type="button" className={styles.card} {...cardProps(key)}>
            <img src={getPictureControlSampleSrc(key)} alt="" draggable={false} />
            <b>{label}</b>
            <small>{group}</small>
            {mark(key)}
          </button>
        ))}
      </div>
    </Dialog>
  );
}
