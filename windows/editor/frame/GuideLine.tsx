import { isFitZoomValue } from '../../../common/edit/viewport.ts';
import { type LabelKey, useI18n } from '../../i18n/index.ts';
import { tooltipWhenCut } from '../../ui/index.ts';
import { type EditorState, useEditor } from '../session/editorStore.ts';
import { canPan } from '../view/zoom.ts';
import styles from './GuideLine.module.css';

function guideOf({ focusedSlider, cropEnabled, zoom }: EditorState): LabelKey {
  if (focusedSlider) return 'edit.guide.select';
  if (cropEnabled) return 'edit.guide.crop';
  if (isFitZoomValue(zoom)) return 'edit.guide.default';
  return canPan(zoom) ? 'edit.guide.pan' : 'edit.guide.fit';
}

/** The keys and gestures that are of use just now. */
export function GuideLine() {
  const { t } = useI18n();
  const guide = useEditor(guideOf);
  return (
    <div className={`quiet-pro-edit-guide ${styles.guide}`} {...tooltipWhenCut}>
      {guide === 'edit.guide.select' && <span>{`${t('edit.guide.selectMode')}  `}</span>}
      {t(guide)}
    </div>
  );
}
