/*
 * Lets the user tick which settings of the open edit go to the clipboard, each shown with its
 * present value. The ticks start from those stored at the last copy and live in the dialog until
 * the copy button hands them to `copyEditSettings`. That may wait for the camera's white balance,
 * so the button is disabled meanwhile. The dialog closes itself only when something was really
 * copied.
 */
import { difference, union } from 'es-toolkit';
import { useState } from 'react';
import type { CopyParameterKey } from '../../../common/edit/clipboard.ts';
import { ALL_SLIDER_KEYS, isSliderKey, SLIDER_DEF_MAP } from '../../../common/edit/editParams.ts';
import { useI18n } from '../../i18n/index.ts';
import { inBackground } from '../../state/index.ts';
import { Button, Dialog } from '../../ui/index.ts';
import styles from '../frame/Dialogs.module.css';
import { KeyList } from '../frame/KeyList.tsx';
import { closeDialog } from '../session/dialogs.ts';
import { useEditor } from '../session/editorStore.ts';
import { engineOf, isLoaded } from '../session/selectors.ts';
import { copyEditSettings, storedCopyKeys } from './clipboardActions.ts';
import { copyValueText } from './editClipboard.ts';

/**
 * The two keys after the sliders have no entry in `SLIDER_DEF_MAP`, so their labels come straight
 * from `edit.` and the key.
 */
const ROWS: readonly CopyParameterKey[] = [...ALL_SLIDER_KEYS, 'fixedKelvin', 'toneCurve'];

export function CopyDialog() {
  const { t } = useI18n();
  const state = useEditor();
  // React calls `read` itself for the first render, so later renders keep the user's ticks and
  // don't read the storage again.
  const [ticked, setTicked] = useState(storedCopyKeys.read);
  const [isCopying, setIsCopying] = useState(false);

  const copy = () => {
    setIsCopying(true);
    // `finally` also runs when the copy is rejected, so the button can be used again after a
    // failure.
    const copying = copyEditSettings(ticked).finally(() => setIsCopying(false));
    // The answer is false when the still was let go during the wait, or when the sole tick was a
    // white balance that isn't known. The dialog then stays open with its ticks.
    inBackground(copying, (isCopied) => isCopied && closeDialog());
  };
  const actions = (
    <>
      <Button onClick={closeDialog}>{t('edit.cancel')}</Button>
      <Button
        kind="primary"
        autoFocus
        disabled={ticked.length === 0 || isCopying || !isLoaded(state)}
        onClick={copy}
      >
        {t('edit.copy.count', { count: ticked.length })}
      </Button>
    </>
  );
  return (
    <Dialog
      title={t('edit.copy.title')}
      closeLabel={t('edit.close')}
      onClose={closeDialog}
      closesOutside
      actions={actions}
    >
      <div className={styles.content}>
        <KeyList
          keys={ROWS}
          rowOf={(key) => ({
            label: t(isSliderKey(key) ? SLIDER_DEF_MAP[key].label : `edit.${key}`),
            value: copyValueText(key, state.edit),
            isChecked: ticked.includes(key),
          })}
          onChange={(keys, isChecked) =>
            setTicked(isChecked ? union(ticked, keys) : difference(ticked, keys))
          }
          allLabel={t('edit.selectAll')}
          noneLabel={t('edit.clearAll')}
        />
        {engineOf(state) === 'nikon-sdk' && <p className={styles.note}>{t('edit.copy.nikonExcluded')}</p>}
      </div>
    </Dialog>
  );
}
