/*
 * Tells the user what state the picture is in, through small components that each select their own
 * condition from the store and render nothing when it doesn't hold. They cover a problem with the
 * picture, the held original, the wait for a picture and the change of preview mode. The first
 * three follow the state directly. The last has state of its own, because it must outlast the
 * change that set it off.
 */
import { debounce } from 'es-toolkit';
import { Info } from 'lucide-react';
import { useEffect, useState } from 'react';
import { thumbOrientationStyle } from '../../../common/metadata/orientation.ts';
import { useI18n } from '../../i18n/index.ts';
import { useFileStore, useThumbnail } from '../../state/index.ts';
import { Icon, ProgressRing } from '../../ui/index.ts';
import { useEditor } from '../session/editorStore.ts';
import { pictureProblemOf } from '../session/problems.ts';
import { effectivePreviewModeOf, isReady, sourcePathOf } from '../session/selectors.ts';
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

export function Loading() {
  const path = useEditor(sourcePathOf);
  // A picture with a problem is not waited for: `PictureNotice` explains it, and a progress ring
  // would promise something else.
  const isAwaited = useEditor((state) => !isReady(state) && !pictureProblemOf(state));
  return isAwaited && path !== '' && <Meanwhile path={path} />;
}

/** The thumbnail shows which picture is coming. */
function Meanwhile({ path }: { path: string }) {
  const { t } = useI18n();
  const { thumbnail, preRotated } = useThumbnail(path);
  // Undefined until the metadata of this file is in the store; the thumbnail is shown even so.
  const orientation = useFileStore(({ fileMetadataMap }) => fileMetadataMap.get(path)?.orientation);
  const turn = thumbOrientationStyle(orientation, preRotated);
  const text = t('edit.loading');
  return (
    <div className={styles.loading}>
      {thumbnail && (
        <img
          src={thumbnail}
          alt=""
          draggable={false}
          data-lying={turn?.isLying}
          style={{ transform: turn?.transform }}
        />
      )}
      <div className={styles.pill}>
        <ProgressRing label={text} />
        {text}
      </div>
    </div>
  );
}

/** Covers the moment in which the canvas changes between SDR and HDR. */
export function SwitchingOverlay() {
  const { t } = useI18n();
  const mode = useEditor(effectivePreviewModeOf);
  const [isSwitching, setIsSwitching] = useState(false);
  useEffect(() => {
    // Each change starts the time again, so the overlay ends 1200 ms after the last one: with
    // changes at 0 and 800 ms, it goes at 2000 ms.
    const endSoon = debounce(() => setIsSwitching(false), SWITCHING_MS);
    // Comparing the states before and after catches only real changes of mode. An effect that
    // depends on the mode would also run when the component first appears, and cover the picture
    // for no reason.
    const unsubscribe = useEditor.subscribe((state, before) => {
      if (effectivePreviewModeOf(state) === effectivePreviewModeOf(before)) return;
      setIsSwitching(true);
      endSoon();
    });
    // The timer has to go as well as the subscription, or it would set state on a component that
    // is gone.
    return () => {
      unsubscribe();
      endSoon.cancel();
    };
  }, []);
  if (!isSwitching) return null;
  // The mode is already the new one here, so the text names where the switch leads.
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
