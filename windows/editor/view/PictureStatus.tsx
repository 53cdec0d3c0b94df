import { debounce } from 'es-toolkit';
import { Info } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useI18n } from '../../i18n/index.ts';
import { Icon, ProgressRing } from '../../ui/index.ts';
import { useEditor } from '../session/editorStore.ts';
import { pictureProblemOf } from '../session/problems.ts';
import { effectivePreviewModeOf, isReady } from '../session/selectors.ts';
import styles from './PreviewArea.module.css';

const SWITCHING_MS = 1200;

/** Says why the picture is not the developed one. It may stay for a whole shoot, so it covers nothing. */
export function PictureNotice() {
  const { t } = useI18n();
  const problem = useEditor(pictureProblemOf);
  return (
    problem && (
      <div className={styles.notice} role="status">
        <Icon shape={Info} />
        {t(problem)}
      </div>
    )
  );
}

/** Over the picture, where the eye is while the key is held. */
export function OriginalLabel() {
  const { t } = useI18n();
  const original = useEditor(({ previewingOriginal }) => previewingOriginal);
  return (
    original && (
      <div className={styles.original} role="status">
        {t(original === 'full' ? 'edit.preview.fullOriginal' : 'edit.preview.originalWithCrop')}
      </div>
    )
  );
}

export function LoadingText() {
  const { t } = useI18n();
  const isAwaited = useEditor((state) => !isReady(state) && !pictureProblemOf(state));
  return isAwaited && <div className={styles.loading}>{t('edit.loading')}</div>;
}

/** Covers the moment in which the canvas changes between SDR and HDR. */
export function SwitchingOverlay() {
  const { t } = useI18n();
  const mode = useEditor(effectivePreviewModeOf);
  const [isSwitching, setIsSwitching] = useState(false);
  useEffect(() => {
    const endSoon = debounce(() => setIsSwitching(false), SWITCHING_MS);
    const unsubscribe = useEditor.subscribe((state, before) => {
      if (effectivePreviewModeOf(state) === effectivePreviewModeOf(before)) return;
      setIsSwitching(true);
      endSoon();
    });
    return () => {
      unsubscribe();
      endSoon.cancel();
    };
  }, []);
  if (!isSwitching) return null;
  const text = t('edit.preview.switching', { mode: mode.toUpperCase() });
  return (
    <div className={styles.switching}>
      <div className={styles.pill}>
        <ProgressRing label={text} />
        {text}
      </div>
    </div>
  );
}
